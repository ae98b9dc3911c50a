#include "textedit/page_hint_drag.h"

#include <algorithm>
#include <cstdlib>

#include "drawing/page_hints.h"
#include "drawing/page_marks.h"
#include "drawing/view_area.h"
#include "drawing/view_marks.h"
#include "drawing/view_scroll.h"
#include "model/publication.h"
#include "shared/program_hub.h"
#include "shared/string_ids.h"
#include "textedit/edit_step.h"
#include "textedit/mark_drags.h"
#include "textedit/object_editing.h"

namespace fv {

static constexpr int DragCommand = 6177;

namespace {
struct HintDrag {
  int entry = -1;
  Point at;
};
HintDrag& hintDrag() { return session().part<HintDrag>(); }
}  // namespace

std::optional<int> pageHintAt(Point document) {
  const ObjectList* list = shownList();
  if (!list || !(viewWords().preferences & Preferences::PageHints)) return std::nullopt;
  const Point at = DocToScreenPoint(document);
  for (int i = int(list->notes.size()) - 1; i >= 0; --i) {
    if (pageHintRect(viewMapping(), list->notes[i]).contains(at)) return i;
  }
  return std::nullopt;
}

static void showDraggedHint() {
  showMark(MarkKind::Guide, NoObject, [at = hintDrag().at](Surface& marks) {
    PostItEntry hint;
    hint.position = at;
    marks.rectangle(pageHintRect(viewMapping(), hint), {PenStyle::Solid, pageMarks.selection}, Brush::none());
  });
}

static void release() {
  static constexpr int DeadZone = 3;  // pixels
  const HintDrag drag = std::exchange(hintDrag(), {});
  ObjectList* list = shownList();
  if (!list || drag.entry < 0 || drag.entry >= int(list->notes.size())) return;
  PostItEntry& hint = list->notes[drag.entry];
  const Point from = DocToScreenPoint(hint.position), to = DocToScreenPoint(drag.at);
  if (std::max(std::abs(to.x - from.x), std::abs(to.y - from.y)) < DeadZone) return ShowPageHint(1, drag.entry);
  const EditStep step(StringId::UndoMove);
  InvalidateView(pageHintRect(viewMapping(), hint));
  hint.position = drag.at;
  InvalidateView(pageHintRect(viewMapping(), hint));
  PageTableFlag(shownPage().number, PageFlags::Modified, FlagOp::Set);
}

bool startPageHintDrag() {
  const std::optional<int> entry = pageHintAt(toolState().currentPoint);
  if (!entry) return false;
  EndObjectEdit();
  hintDrag() = {*entry, shownList()->notes[*entry].position};
  DragSlots slots;
  slots.dragValueGetter = [](PageObject*, DragParams& value) { value = {0, hintDrag().at.x, hintDrag().at.y}; };
  slots.trackProc = [](ChangeMode, const DragParams& value) { hintDrag().at = onPasteboard({value.x, value.y}); };
  slots.drawMarkProc = [](int) { showDraggedHint(); };
  slots.eraseMarkProc = [](int) { hideMark(MarkKind::Guide); };
  slots.releaseActionProc = release;
  slots.cancelActionProc = [] { hintDrag() = {}; };
  BeginTrackingDrag({DragCommand, PointerShape::Move, true, std::move(slots)});
  return true;
}

}  // namespace fv
