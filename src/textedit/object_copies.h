// Copies of objects: dragged off the selected one with Control, or made from objects that belong to no page.
#pragma once

#include <map>
#include <vector>

#include "model/hyperlinks.h"
#include "model/objects.h"

namespace fv {

// With its members, its texts and all that belongs to it, above everything else on the page shown. Nothing is selected.
PageObject* copyOnPage(PageObject* source);

// As they were copied from this or another publication, with the numbers that they had there.
struct PasteBuffer {
  std::vector<OwnedObject> objects;  // in drawing order; no frames
  std::vector<OwnedObject> outlines;
  HyperlinkTable hyperlinks;
};
// In the middle of the view and selected, as one undo step. The buffer stays as it is.
bool pasteObjects(const PasteBuffer& buffer);

// The copy of the selected object follows the pointer; Escape leaves nothing of it.
bool startCopyDrag();
void BeginObjectCopy();  // without the undo step

}  // namespace fv
