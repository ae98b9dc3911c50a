#include "textedit/drags/page_hint_drag.h"

#include <algorithm>
#include <cstdlib>

#include "drawing/page_marks.h"
#include "drawing/pages/page_hints.h"
#include "drawing/view/view_area.h"
#include "drawing/view/view_marks.h"
#include "drawing/view/view_scroll.h"
#include "model/doors.h"
#include "model/publication.h"
#include "shared/program_hub.h"
#include "shared/string_ids.h"
#include "textedit/drags/mark_drags.h"
#include "textedit/edit_step.h"
#include "textedit/objects/object_editing.h"

namespace fv {

std::optional<int> pageHintAt(Point document) {
  const ObjectList* list = shownList();
  if (!list || !(viewWords().preferences & Preferences::PageHints)) return std::nullopt;
  const Point at = DocToScreenPoint(document);
  for (int i = int(list->notes.size()) - 1; i >= 0; --i) {
    if (pageHintRect(viewMapping(), list->notes[i]).contains(at)) return i;
  }
  return std::nullopt;
}

namespace {

class NoteDrag : public MarkDrag {
 public:
  explicit NoteDrag(int entry) : MarkDrag(DragKind::Note), entry_(entry), at_(shownList()->notes[entry].position) {}

 private:
  Point place() const override { return at_; }
  void moveTo(Point place) override { at_ = onPasteboard(place); }
  bool followsPointer() const override { return true; }
  void hide() const override { hideMark(MarkKind::Guide); }
  void show() const override {
    showMark(MarkKind::Guide, NoObject, [at = at_](Surface& marks) {
      PostItEntry hint;
      hint.position = at;
      marks.rectangle(pageHintRect(viewMapping(), hint), {PenStyle::Solid, pageMarks.selection}, Brush::none());
    });
  }
  void release() override;

  const int entry_;
  Point at_;
};

void NoteDrag::release() {
  static constexpr int DeadZone = 3;  // pixels
  ObjectList* list = shownList();
  if (!list || entry_ >= int(list->notes.size())) return;
  PostItEntry& hint = list->notes[entry_];
  const Point from = DocToScreenPoint(hint.position), to = DocToScreenPoint(at_);
  if (std::max(std::abs(to.x - from.x), std::abs(to.y - from.y)) < DeadZone) return ShowPageHint(1, entry_);
  const EditStep step(StringId::UndoMove);
  InvalidateView(pageHintRect(viewMapping(), hint));
  hint.position = at_;
  InvalidateView(pageHintRect(viewMapping(), hint));
  PageTableFlag(shownPage().number, PageFlags::Modified, FlagOp::Set);
}

}  // namespace

bool startPageHintDrag() {
  const std::optional<int> entry = pageHintAt(toolState().currentPoint);
  if (!entry) return false;
  EndObjectEdit();
  startDrag(std::make_shared<NoteDrag>(*entry));
  return true;
}

}  // namespace fv
