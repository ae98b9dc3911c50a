#include "textedit/drags/area_drag.h"

#include <algorithm>
#include <utility>

#include "drawing/pages/selection_marks.h"
#include "drawing/view/drag.h"
#include "drawing/view/ruler_marks.h"
#include "drawing/view/view_mapping.h"
#include "drawing/view/view_marks.h"
#include "drawing/view/view_scroll.h"
#include "model/objects/object_geometry.h"

namespace fv {

bool isTooSmallToDraw(const Rect& area) {
  static constexpr int LeastDrag = 4;  // pixels
  return DocToScreenLength(area.width()) < LeastDrag || DocToScreenLengthY(area.height()) < LeastDrag;
}

namespace {

class AreaDrag : public Drag {
 public:
  AreaDrag(std::function<void(const Rect& area)> finish, AreaSnap snap)
      : finish_(std::move(finish)), snap_(snap), press_(snapped(toolState().pressPoint)) {}
  DragKind kind() const override { return DragKind::Area; }

  void step(Point document) override {
    scrollAtEdge();
    const Point at = snapped(document);
    area_ = {std::min(press_.x, at.x), std::min(press_.y, at.y), std::max(press_.x, at.x), std::max(press_.y, at.y)};
    showMark(MarkKind::RubberBand, NoObject, [area = area_](Surface& marks) {
      const Rect rect = DocToScreenRect(area);
      const int right = std::max(rect.right, rect.left + 1), bottom = std::max(rect.bottom, rect.top + 1);
      DrawDragRect(marks, {rect.left, rect.top, right, bottom}, 1);
    });
    UpdateRulers(RulerUpdate::Tracking, area_);
  }
  void end() override {
    cancel();
    finish_(area_);
  }
  void cancel() override {
    hideMark(MarkKind::RubberBand);
    UpdateRulers(RulerUpdate::Selection);
  }

 private:
  Point snapped(Point point) const { return snap_ == AreaSnap::Yes ? onPasteboard(SnapPoint(point)) : point; }

  const std::function<void(const Rect& area)> finish_;
  const AreaSnap snap_;
  const Point press_;
  Rect area_{press_.x, press_.y, press_.x, press_.y};
};

}  // namespace

void startAreaDrag(std::function<void(const Rect& area)> end, AreaSnap snap) {
  startDrag(std::make_shared<AreaDrag>(std::move(end), snap));
}

}  // namespace fv
