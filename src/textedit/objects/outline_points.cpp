#include "textedit/objects/outline_points.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "drawing/shapes/outline_marks.h"
#include "drawing/view/view_mapping.h"
#include "drawing/view/view_scroll.h"
#include "model/identifiers.h"
#include "model/objects/object_geometry.h"
#include "model/objects/object_kinds.h"
#include "model/objects/object_queries.h"
#include "model/objects/outlines.h"
#include "shared/string_ids.h"
#include "textedit/drags/mark_drags.h"
#include "textedit/edit_step.h"
#include "textedit/objects/object_editing.h"

namespace fv {

static PageObject* selectedOutline() {
  PageObject* object = selectedRecord();
  return object && !TestObjectLockFlag(object) ? FindObjectReferencing(shownList(), object) : nullptr;
}

// ---- Hits

namespace {
struct OutlineHit {
  int index;  // of the point, or of the one before the line
  bool isPoint;
};
}  // namespace

static double distanceToLine(Point at, Point from, Point to) {
  const double dx = double(to.x) - from.x, dy = double(to.y) - from.y, length = dx * dx + dy * dy;
  const double along = length == 0 ? 0 : ((double(at.x) - from.x) * dx + (double(at.y) - from.y) * dy) / length;
  const double part = std::clamp(along, 0.0, 1.0);
  return std::hypot(at.x - (from.x + part * dx), at.y - (from.y + part * dy));
}

static std::optional<OutlineHit> outlineAt(Point document) {
  static constexpr double PointReach = 5, LineReach = 3;  // pixels
  std::vector<Point> points = CopyWrapOutlinePoints(selectedOutline());
  std::ranges::transform(points, points.begin(), DocToScreenPoint);
  const Point at = DocToScreenPoint(document);
  std::optional<OutlineHit> hit;
  const auto offer = [&](double distance, double& least, OutlineHit offered) {
    if (distance > least) return;
    least = distance;
    hit = offered;
  };
  double least = PointReach;
  for (int i = 0; i < int(points.size()); ++i) {
    offer(std::hypot(points[i].x - at.x, points[i].y - at.y), least, {i, true});
  }
  if (hit) return hit;
  least = LineReach;
  for (int i = 0; i < int(points.size()); ++i) {
    offer(distanceToLine(at, points[i], points[(i + 1) % points.size()]), least, {i, false});
  }
  return hit;
}

bool isOnOutline() { return outlineAt(toolState().currentPoint).has_value(); }

// ---- Changes

static void replaceOutline(const PageObject& changed) {
  PageObject* owner = selectedRecord();
  EditStep step(StringId::UndoModification);
  step.touch(*owner);
  CopyObject(selectedOutline(), &changed);
}

bool deleteOutlinePoint() {
  const PageObject* outline = selectedOutline();
  const std::optional<PickedPoint> picked = std::exchange(pickedOutlinePoint(), std::nullopt);
  if (!outline || !picked || picked->outline != outline->id) return false;
  const OwnedObject changed = duplicateObject(*outline);
  if (RemoveOutlinePoint(changed.get(), picked->index)) replaceOutline(*changed);
  showSelectionMarks();
  return true;
}

// ---- The drag

// The points turn with the object.
static Point onObject(Point place) {
  PositionObjectOnPage(selectedRecord(), std::span(&place, 1), false);
  return place;
}

namespace {

// The point goes on a copy; text follows when it is let go.
class OutlinePointDrag : public MarkDrag {
 public:
  OutlinePointDrag(OwnedObject outline, int index, bool isNew)
      : MarkDrag(DragKind::OutlinePoint), outline_(std::move(outline)), index_(index), isNew_(isNew) {}
  ~OutlinePointDrag() override { FreeObjectRecord(std::move(outline_)); }

  void begin() override {
    pickedOutlinePoint() = {outline_->id, index_};
    hideMarks(MarkKind::Handles);
    MarkDrag::begin();
  }

 private:
  Point place() const override { return CopyWrapOutlinePoints(outline_.get())[std::size_t(index_)]; }
  void moveTo(Point place) override {
    if (place == this->place()) return;
    moved_ = true;
    MoveOutlinePoint(outline_.get(), index_, onObject(onPasteboard(place)));
  }
  void show() const override { showMark(MarkKind::OutlinePoints, NoObject, outlineMarks(*outline_)); }
  void hide() const override { hideMark(MarkKind::OutlinePoints); }
  bool followsPointer() const override { return true; }

  void release() override {
    if (!moved_) return giveUp();
    replaceOutline(*outline_);
    showSelectionMarks();
  }
  void giveUp() override {
    if (isNew_) pickedOutlinePoint().reset();
    showSelectionMarks();
  }

  OwnedObject outline_;
  const int index_;
  const bool isNew_;
  bool moved_ = false;
};

}  // namespace

bool pressOnOutline() {
  const Point at = toolState().currentPoint;
  const std::optional<OutlineHit> hit = outlineAt(at);
  OwnedObject outline = hit ? duplicateObject(*selectedOutline()) : nullptr;
  if (!outline || (!hit->isPoint && !InsertOutlinePoint(outline.get(), hit->index, onObject(at)))) {
    if (std::exchange(pickedOutlinePoint(), std::nullopt)) showSelectionMarks();
    return false;
  }
  startDrag(std::make_shared<OutlinePointDrag>(std::move(outline), hit->index + !hit->isPoint, !hit->isPoint));
  return true;
}

}  // namespace fv
