#include "docfile/streams/held_objects.h"

#include "model/pages/master_sides.h"
#include "model/publication.h"

namespace fv {

HeldObjects& heldObjects(Publication& publication) { return publication.parts.part<HeldObjects>(&publication); }

bool isOfMaster(const PageObject& object) { return GetMasterPageSide(&object) != MasterView::Page; }
bool isOfPasteboard(const PageObject& object) { return IsObjectOffPage(&object, OffPage::Pasteboard); }
bool isOfLibrary(const PageObject& object) { return IsObjectOffPage(&object, OffPage::Library); }

bool belongsToNoPage(const PageObject& object) {
  return isOfMaster(object) || isOfPasteboard(object) || isOfLibrary(object);
}

}  // namespace fv
