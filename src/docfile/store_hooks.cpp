#include "docfile/store_hooks.h"

#include "docfile/defaults_file.h"
#include "docfile/element_names.h"
#include "docfile/held_objects.h"
#include "docfile/page_cache.h"
#include "docfile/preferences.h"
#include "docfile/proof_language.h"
#include "docfile/stylesheets.h"
#include "docfile/undo_steps.h"
#include "docfile/working_file.h"
#include "model/publication.h"
#include "text/font_table.h"
#include "text/reflow_queue.h"
#include "text/text_attributes.h"

namespace fv {

static void hear(ModelEvent event) {
  if (!openPublication()) return;  // tools change without one too
  Publication& publication = *openPublication();
  switch (event) {
    case ModelEvent::PublicationOpened:
      if (fontTable().entries.empty()) BuildFontTable(false);
      InitDefaultTextAttributes(true);
      AdoptPageLayoutRecord();
      hyphenateAs(publication);
      return LinkMasterObjects(shownList(), HeldOperation::Attach);
    case ModelEvent::PublicationClosing:
      UndoControl(UndoOperation::Clear);
      FreeObjectList(heldObjects(publication).masters, UseCounts::Keep);
      FreeObjectList(heldObjects(publication).pasteboard, UseCounts::Keep);
      return FreeObjectList(heldObjects(publication).library, UseCounts::Keep);
    case ModelEvent::PublicationClosed:
      return CloseWorkingFile(publication);
    default:
      return;
  }
}

static void deletePageStorage(PageSlot slot) {
  Storage& pages = workingStorages(*openPublication()).pages;
  if (pages) dropElement(pages, ElementId::PageStorage, slot.value);
}

void connectFileStore(ModelHooks& hooks) {
  hooks.loadPage = LoadPage;
  hooks.deletePageStorage = deletePageStorage;
  hooks.createWorkingFile = [](Publication& publication) { return CreateWorkingFile(publication) == FileError::None; };
  hooks.loadDefaults = [](Publication& publication) { return LoadDefaultsFile(publication); };
  hooks.importStylesheet = ImportStylesheet;
  hooks.readPageDefaults = [](Publication&) { ReadPageDefaults(); };
  hooks.keepForUndo = [](PageObject&) { UndoControl(UndoOperation::SavePage); };
  flowHost().saveForUndo = [](ObjectList& list, PageNumber page) {
    savePageForUndo(slotOfList(&list));
    PageTableFlag(page, PageFlags::Modified, FlagOp::Set);
  };
  hooks.changed = [others = std::move(hooks.changed)](ModelEvent event) {
    hear(event);
    others(event);
  };
}

}  // namespace fv
