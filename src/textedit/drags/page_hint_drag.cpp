#include "textedit/drags/page_hint_drag.h"

#include <algorithm>
#include <cstdlib>
#include <memory>
#include <utility>

#include "drawing/page_marks.h"
#include "drawing/pages/page_hints.h"
#include "drawing/view/view_area.h"
#include "drawing/view/view_marks.h"
#include "drawing/view/view_scroll.h"
#include "model/doors.h"
#include "model/publication.h"
#include "shared/command_ids.h"
#include "shared/number_of.h"
#include "shared/program_hub.h"
#include "shared/program_state.h"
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

static void paintAgain(const std::vector<PostItEntry>& hints) {
  for (const PostItEntry& hint : hints) InvalidateView(pageHintRect(viewMapping(), hint));
}

void changePageHints(StringId step, std::vector<PostItEntry> hints) {
  ObjectList* list = shownList();
  if (!list) return;
  const EditStep change(step);
  paintAgain(list->notes);
  list->notes = std::move(hints);
  paintAgain(list->notes);
  PageTableFlag(shownPage().number, PageFlags::Modified, FlagOp::Set);
}

namespace {

class NoteDrag : public MarkDrag {
 public:
  explicit NoteDrag(Point at) : MarkDrag(DragKind::Note), at_(at) {}

 protected:
  Point place() const override { return at_; }

 private:
  void moveTo(Point place) override { at_ = onPasteboard(place); }
  bool followsPointer() const override { return programState().pageView.hasCapture(); }
  void hide() const override { hideMark(MarkKind::Guide); }
  void show() const override {
    showMark(MarkKind::Guide, NoObject, [at = at_](Surface& marks) {
      PostItEntry hint;
      hint.position = at;
      marks.rectangle(pageHintRect(viewMapping(), hint), {PenStyle::Solid, pageMarks.selection}, Brush::none());
    });
  }

  Point at_;
};

class MoveNote : public NoteDrag {
 public:
  explicit MoveNote(int entry) : NoteDrag(shownList()->notes[entry].position), entry_(entry) {}

 private:
  void release() override {
    static constexpr int DeadZone = 3;  // pixels
    ObjectList* list = shownList();
    if (!list || entry_ >= int(list->notes.size())) return;
    std::vector<PostItEntry> hints = list->notes;
    const Point from = DocToScreenPoint(hints[entry_].position), to = DocToScreenPoint(place());
    if (std::max(std::abs(to.x - from.x), std::abs(to.y - from.y)) < DeadZone) return ShowPageHint(1, entry_);
    hints[entry_].position = place();
    changePageHints(StringId::UndoMove, std::move(hints));
  }

  const int entry_;
};

class PlaceNote : public NoteDrag {
 public:
  explicit PlaceNote(PostItEntry hint) : NoteDrag(hint.position), hint_(std::move(hint)) {}
  bool holdsPointer() const override { return false; }  // which comes from the menu
  void begin() override {
    NoteDrag::begin();
    SetStatusPrompt(numberOf(CommandId::InsertPageHint));
  }

 private:
  void release() override {
    hint_.position = place();
    giveUp();
  }
  void giveUp() override {
    if (!shownList()) return;
    std::vector<PostItEntry> hints = shownList()->notes;
    hints.push_back(std::move(hint_));
    changePageHints(StringId::UndoCreation, std::move(hints));
  }

  PostItEntry hint_;
};

}  // namespace

bool startPageHintDrag() {
  const std::optional<int> entry = pageHintAt(toolState().currentPoint);
  if (!entry) return false;
  EndObjectEdit();
  startDrag(std::make_shared<MoveNote>(*entry));
  return true;
}

void startPlacingPageHint(PostItEntry hint) {
  toolState().pressPoint = hint.position;  // from there on it goes as far as the pointer
  startDrag(std::make_shared<PlaceNote>(std::move(hint)));
}

}  // namespace fv
