#include "textedit/selection_bracket.h"

#include <utility>

#include "docfile/undo_steps.h"
#include "drawing/invalidation.h"
#include "model/groups.h"
#include "model/object_kinds.h"
#include "model/outlines.h"
#include "shared/string_ids.h"
#include "text/reflow_queue.h"
#include "textedit/caret_editing.h"
#include "textedit/edit_hooks.h"
#include "textedit/object_editing.h"
#include "textedit/rewrap.h"
#include "textedit/selection_attributes.h"
#include "textedit/selection_state.h"

namespace fv {

namespace {
struct SelectionChange {
  OwnedObject before;  // the selected object
  std::vector<OwnedObject> members;
  WrapPlaces wrap;
  bool open = false;
};
SelectionChange& change() { return session().part<SelectionChange>(); }
}  // namespace

// Dialogs may edit a style or a single line: the selection then stays as it is.
static bool concernsSelection() {
  const AttributeTargets& targets = attributeTargets();
  return !targets.lineEdit && !targets.styleEdit && selectedRecord();
}

static void free(SelectionChange& done) {
  if (done.before) FreeObjectRecord(std::move(done.before));
  for (OwnedObject& member : done.members) FreeObjectRecord(std::move(member));
  done = {};
}

static std::vector<OwnedObject> copiesOfMembers(PageObject* object) {
  std::vector<OwnedObject> copies;
  for (const PageObject* member : CollectGroupMembers(object, true)) copies.push_back(duplicateObject(*member));
  return copies;
}

void BeginSelectionChange(AttributeId) {
  free(change());
  takeFrameTextChanged();
  if (!concernsSelection()) return;
  PageObject* object = selectedRecord();
  if (object->isText()) editPartners().hideText(object);
  InvalidateObject(object);
  UndoControl(UndoOperation::Record, StringId::UndoModification);
  notePlaceForUndo();
  ResetTransformParams();
  change().before = duplicateObject(*object);
  change().members = copiesOfMembers(object);
  change().wrap = WrapPlaces(object);
  change().open = true;
}

static bool changed(const PageObject& object) {
  const SelectionChange& begun = change();
  if (takeFrameTextChanged()) return true;
  if (!begun.before || !sameContent(*begun.before, object)) return true;
  for (const OwnedObject& member : begun.members) {
    const PageObject* now = FindPageObject(member->id);
    if (!now || !sameContent(*member, *now)) return true;
  }
  return false;
}

// The band around a line is as wide as the line.
static void fitOutline(PageObject* object) {
  PageObject* outline = object->as<LineData>() ? FindObjectReferencing(shownList(), object) : nullptr;
  if (!outline) return;
  InitOutlineObject(outline, object, std::nullopt, Standoffs(outline->as<OutlineData>()->standoffs));
}

// A look chosen where no letter stands is seen only when one is typed: both are one step.
static void joinWithTyping() {
  if (!hasTextCaret()) return;
  const ItemsAround around = itemsAround(*currentTextState().text, currentTextState().selectionStart);
  if (!around.before.isText() && !around.behind.isText()) typeWithinNewestStep();
}

static void finish() {
  // What is typed next looks as was chosen, also where there is no letter yet.
  if (hasTextCaret()) setTextCaret({currentTextState().selectionStart, textEdit().atLineEnd});
  if (PageObject* now = selectedRecord(); now && now->isText()) editPartners().showText(now);
  free(change());
  RefreshSelectionState();
}

// Texts may run through other columns by now, so the whole page is taken back.
void CancelSelectionChange() {
  if (!change().open) return;
  const PageObject* object = selectedRecord();
  if (object && changed(*object)) {
    UndoControl(UndoOperation::Undo);
  } else {
    dropUndoStep();
  }
  finish();
}

void EndSelectionChange(AttributeId id) {
  if (!change().open) return;
  PageObject* object = selectedRecord();
  if (object && changed(*object)) {
    if (id == AttributeId::LineWidth) fitOutline(object);
    if (object->isGroup() && !HasObjectExtraValue(object)) RecalcGroupBounds(object);
    RewrapAroundObject(object, change().wrap);
    RunPendingReflow(ViewUpdate::Later);
    CloseObjectEditing(Redraw::Now);
    joinWithTyping();
  } else {
    dropUndoStep();
  }
  finish();
}

bool changeSelection(AttributeId id, const AttributeValue& value) {
  BeginSelectionChange(id);
  const bool written = ApplySelectionAttribute(id, value);
  EndSelectionChange(id);
  return written;
}

}  // namespace fv
