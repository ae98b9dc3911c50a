#include "docfile/files/publication_events.h"

#include "docfile/files/save_publication.h"
#include "docfile/files/working_file.h"
#include "docfile/pages/held_object_moves.h"
#include "docfile/proof_language.h"
#include "docfile/undo/undo_steps.h"
#include "model/hooks.h"
#include "model/publication.h"
#include "text/fonts/font_table.h"
#include "text/stories/text_attributes.h"

namespace fv {

void followEvent(ShownPage& shown, ModelEvent event) {
  Publication& publication = *shown.publication;
  switch (event) {
    case ModelEvent::PublicationOpened:
      if (fontTable().entries.empty()) BuildFontTable(false);
      InitDefaultTextAttributes(publication, true);
      AdoptPageLayoutRecord(publication, *shown.list);
      hyphenateAs(publication);
      return LinkMasterObjects(publication, shown.list, HeldOperation::Attach);
    case ModelEvent::PublicationClosing:
      clearUndoSteps(publication);
      FreeObjectList(heldObjects(publication).masters, UseCounts::Keep);
      FreeObjectList(heldObjects(publication).pasteboard, UseCounts::Keep);
      return FreeObjectList(heldObjects(publication).library, UseCounts::Keep);
    case ModelEvent::PublicationClosed:
      return finishSaving(publication) ? CloseWorkingFile(publication) : letGoOfWorkingFile(publication);
    default:
      return;
  }
}

}  // namespace fv
