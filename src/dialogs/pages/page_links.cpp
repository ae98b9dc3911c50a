#include "dialogs/pages/page_links.h"

#include "docfile/undo/undo_steps.h"
#include "frame/dialog_kit/dialog_registry.h"
#include "model/doors.h"
#include "model/publication.h"
#include "model/stories/hyperlinks.h"
#include "shared/dialog_ids.h"
#include "shared/dialog_items.h"
#include "shared/string_ids.h"
#include "textedit/edit_step.h"
#include "textedit/objects/object_editing.h"

namespace fv {

namespace {

enum Item : int { PageField = 101, NotLinked = 121, Linked = 122 };

const HyperlinkRecord* pageLink() {
  const PageObject* object = selectedRecord();
  const HyperlinkRecord* link = object ? FindHyperlink(object->hyperlinkId) : nullptr;
  return link && link->linkKind == HyperlinkKind::Page ? link : nullptr;
}

// The page's slot is kept, so the link survives a new order of the pages.
void linkTo(PageSlot page) {
  PageObject* object = selectedRecord();
  EditStep step(StringId::UndoModification);
  step.touch(*object);
  HyperlinkRecord* link = FindHyperlink(object->hyperlinkId);
  if (!page) {
    if (link) ReleaseHyperlink(link->id, HyperlinkUse::Link, object);
    return;
  }
  if (!link) {
    object->hyperlinkId = 0;
    const int id = AddHyperlink({});
    if (!LinkSelectedObject(id)) return;
    link = FindHyperlink(id);
  }
  link->linkKind = HyperlinkKind::Page;
  link->target.clear();
  link->targetPage = page;
}

void showChoice(const Dialog& dialog, bool linked) {
  dialog.checkRadio(NotLinked, Linked, linked ? Linked : NotLinked);
  dialog.item(PageField).enable(linked);
}

bool open(const Dialog& dialog) {
  if (!selectedRecord()) {
    dialog.close(DialogCancel);
    return true;
  }
  const HyperlinkRecord* link = pageLink();
  const PageNumber page = link ? PageNumberFromIndex(openPublication()->pages, link->targetPage) : NoPage;
  const bool leads = page.value > 0;
  DlgSetItemInt(dialog, PageField, leads ? page.value : shownPage().number.value);
  showChoice(dialog, leads);
  return true;
}

void finish(const Dialog& dialog) {
  const HyperlinkRecord* before = pageLink();
  PageSlot page = NoPageSlot;
  if (dialog.checkedRadio(NotLinked, Linked) == Linked) {
    const PageNumber number(DlgGetItemInt(dialog, PageField).value_or(0));
    if (!IsPageInRange(openPublication()->pages, number)) {
      refuseField(dialog, PageField, StringId::InvalidPageNumber);
      return;
    }
    page = PageIndexFromNumber(openPublication()->pages, number);
  }
  dialog.close(DialogOk);
  if (before ? before->targetPage != page : bool(page)) linkTo(page);
}

void command(const Dialog& dialog, int id, int notification) {
  if (notification != Clicked) return;
  if (id == DialogOk) return finish(dialog);
  if (id == DialogCancel) return dialog.close(DialogCancel);
  if (id != NotLinked && id != Linked) return;
  showChoice(dialog, id == Linked);
  if (id == Linked) DlgSelectEditText(dialog, PageField);
}

}  // namespace

void registerPageLinks() { registerDialogs({DialogId::PageLinks}, {.opening = open, .command = command}); }

}  // namespace fv
