#include "textedit/guides/guide_drags.h"

#include "docfile/undo/undo_steps.h"
#include "drawing/page_marks.h"
#include "drawing/shapes/mark_shape.h"
#include "drawing/view/readouts.h"
#include "drawing/view/ruler_marks.h"
#include "drawing/view/spread_layout.h"
#include "drawing/view/view_area.h"
#include "drawing/view/view_marks.h"
#include "model/doors.h"
#include "model/frames/frame_page_in_force.h"
#include "model/objects/geometry.h"
#include "model/publication.h"
#include "shared/error_codes.h"
#include "shared/error_reporter.h"
#include "shared/program_hub.h"
#include "shared/string_ids.h"
#include "shared/system_services.h"
#include "text/doors.h"
#include "text/flow/frame_links.h"
#include "text/flow/reflow_queue.h"
#include "textedit/drags/mark_drags.h"
#include "textedit/drags/page_hint_drag.h"
#include "textedit/edit_step.h"
#include "textedit/guides/guide_hits.h"
#include "textedit/guides/snapping.h"
#include "textedit/objects/object_editing.h"

namespace fv {

enum class GuideDragKind { New, Moved };

static bool isRulerGuide(GuideKind kind) {
  return kind == GuideKind::HorizontalRuler || kind == GuideKind::VerticalRuler;
}
static bool goesDown(GuideKind kind) { return guidePointer(kind) == PointerShape::UpDown; }

// ---- Feedback

static void showGuide(const GuideLine& guide) {
  const Color color = PageViewColor(guide.kind).withAlpha(255);
  showMark(MarkKind::Guide, NoObject, [guide, color](Surface& marks) {
    for (const Rect& line : guideLineRects(viewMapping(), guide, GetClientArea())) {
      marks.fillRect(line, Brush::solid(color));
    }
  });
  const PointReadout place = FormatPointReadout({guide.place, guide.place});
  SetStatusPrompt(DragPrompt, 0, goesDown(guide.kind) ? place.y : place.x);
}

// ---- Release

// On a ruler or beyond the window, where the page may go on unseen.
static bool isOutOfSight(const GuideLine& guide) {
  const Rect seen = GetVisibleArea();
  const Point at = DocToScreenPoint(toolState().currentPoint);
  return goesDown(guide.kind) ? at.y < seen.top || at.y >= seen.bottom : at.x < seen.left || at.x >= seen.right;
}

// A guide belongs to the page under the pointer, else to the first page that it crosses.
static ObjectList* pageOfGuide(const GuideLine& guide) {
  if (isOutOfSight(guide)) return nullptr;
  const auto crosses = [&](const ObjectList* list) {
    const Rect page = GetListDefaults(list).rect();
    return goesDown(guide.kind) ? guide.place >= page.top && guide.place <= page.bottom
                                : guide.place >= page.left && guide.place <= page.right;
  };
  ObjectList* under = GetPageObjects(SpreadPageAtPoint(toolState().currentPoint));
  if (under && crosses(under)) return under;
  for (ObjectList* list : spreadLists()) {
    if (crosses(list)) return list;
  }
  return nullptr;
}

static void clearPlace(GuideLine guide) {
  guide.place = GuideUnused;
  CommitGuide(guide);
}

static void placeRulerGuide(GuideLine guide, GuideDragKind kind) {
  ObjectList* target = pageOfGuide(guide);
  const bool moved = kind == GuideDragKind::Moved;
  if (target && target != guide.owner.list) {
    // A page that is full leaves the guide where it came from.
    if (const std::optional<int> index = FindFreeRulerGuide(guide.kind, *target)) {
      EditStep::touchPage(target);
      if (moved) clearPlace(guide);
      guide.owner = {target};
      guide.index = *index;
    }
  }
  if (target) {
    CommitGuide(guide);
  } else if (moved) {
    clearPlace(guide);
  }
}

static void placeColumnGuide(const GuideLine& guide) {
  CommitGuide(guide);
  if (!guide.owner.isFrame()) return;
  const int column = guide.kind == GuideKind::LeftColumnEdge    ? 0
                     : guide.kind == GuideKind::RightColumnEdge ? -1
                                                                : guide.index;
  ShiftPageFrames(guide.owner.frame, column);
  GetSelectedPageEntry();
}

namespace {

class GuideDrag : public MarkDrag {
 public:
  GuideDrag(GuideDragKind how, const GuideLine& guide, EditStep step)
      : MarkDrag(DragKind::Guide, guidePointer(guide.kind)),
        how_(how),
        start_(guide),
        now_(guide),
        lock_(openPublication()->pages, slotOfList(guide.owner.list)),
        step_(std::move(step)) {}

 private:
  Point place() const override { return goesDown(now_.kind) ? Point{0, now_.place} : Point{now_.place, 0}; }
  void moveTo(Point place) override { now_.place = limitGuide(now_, goesDown(now_.kind) ? place.y : place.x); }
  void show() const override { showGuide(now_); }
  void hide() const override { hideMark(MarkKind::Guide); }
  void release() override;
  void giveUp() override;

  const GuideDragKind how_;
  const GuideLine start_;
  GuideLine now_;
  const PageLock lock_;  // its mark asks the page, which may not be the one shown
  EditStep step_;
};

void GuideDrag::giveUp() {
  leaveOutGuide(std::nullopt);
  InvalidateGuide(start_);
  step_.takeBack();
}

void GuideDrag::release() {
  const bool changed = how_ == GuideDragKind::Moved ? now_.place != start_.place : pageOfGuide(now_) != nullptr;
  if (!changed) return giveUp();
  leaveOutGuide(std::nullopt);
  InvalidateGuide(start_);
  EditStep::touchPage(start_.owner.list);
  if (isRulerGuide(now_.kind)) {
    placeRulerGuide(now_, how_);
    InvalidateGuide(now_);
  } else {
    placeColumnGuide(now_);
    InvalidateView();  // other guides end at this one
  }
  step_.finish();
}

}  // namespace

static void startGuideDrag(GuideDragKind how, const GuideLine& guide) {
  EditStep step(StringId::UndoGuideMove);
  if (how == GuideDragKind::Moved) {
    leaveOutGuide(guide);
    InvalidateGuide(guide);
    UpdateWindowImmediate();  // the page without it
  }
  startDrag(std::make_shared<GuideDrag>(how, guide, std::move(step)));
}

// ---- The zero point

static void showZeroPoint(Point at) {
  showMark(MarkKind::Guide, NoObject, [at](Surface& marks) {
    const Rect area = GetClientArea();
    const Point cross = DocToScreenPoint(at);
    const Color color = pageMarks.rulerGuides.withAlpha(255);
    MarkShape shape;
    shape.add({area.left, cross.y, area.right, cross.y + 1}, color);
    shape.add({cross.x, area.top, cross.x + 1, area.bottom}, color);
    shape.draw(marks);
  });
}

namespace {

class ZeroPointDrag : public MarkDrag {
 public:
  ZeroPointDrag() : MarkDrag(DragKind::ZeroPoint) {}

 private:
  Point place() const override { return at_; }
  void moveTo(Point place) override { at_ = SnapPointToGuides(place).point; }
  void show() const override { showZeroPoint(at_); }
  void hide() const override { hideMark(MarkKind::Guide); }
  // A click in the corner of the rulers, and Shift at the release, leave it where it was.
  void release() override {
    if (SafeGetKeyState(Key::Shift) || GetRulerOriginBox().contains(DocToScreenPoint(toolState().currentPoint))) return;
    const Point page = GetListDefaults(shownList()).topLeft;
    moveRulerOrigin(offsetPoint(at_, -std::int64_t(page.x), -std::int64_t(page.y)));
  }

  Point at_ = toolState().pressPoint;
};

}  // namespace

// ---- Starts

bool BeginRulerGuideDrag(GuideKind kind) {
  ObjectList* list = shownList();
  if (!list) return false;
  if (kind == GuideKind::ZeroPoint) {
    startDrag(std::make_shared<ZeroPointDrag>());
    return true;
  }
  if (!isRulerGuide(kind)) {
    ReportInternalError(ErrorCode::BeginNewRulerGuide7387);
    return false;
  }
  const std::optional<int> index = FindFreeRulerGuide(kind, *list);
  if (!index) return false;
  EndObjectEdit();
  const Point press = toolState().pressPoint;
  const bool level = kind == GuideKind::HorizontalRuler;
  startGuideDrag(GuideDragKind::New, {kind, *index, {list}, level ? press.y : press.x});
  return true;
}

bool BeginGuideMove() {
  const std::optional<GuideLine> guide = HitTestGuide(toolState().currentPoint);
  if (!guide) return false;
  if (!guide->owner.isFrame()) EndObjectEdit();
  startGuideDrag(GuideDragKind::Moved, *guide);
  return true;
}

bool pressOnPageMark() { return startPageHintDrag() || BeginGuideMove(); }

}  // namespace fv
