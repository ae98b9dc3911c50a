#include "bars/drag_picture.h"

#include "platform/desktop/look/bar_painter.h"

namespace fv {

void DragPicture::show(const Window& owner, const Rect& place, Paint paint) {
  static constexpr double Opacity = 0.86;
  if (!canvas_) {
    canvas_ = Canvas::createFloating(owner, withShadow(place), {});
    canvas_.setSeeThrough();
    canvas_.setOpacity(Opacity);
  }
  const int shadow = -withShadow({}).left;
  const Rect face{shadow, shadow, shadow + place.width(), shadow + place.height()};
  canvas_.setHandlers({.paint = [canvas = canvas_, face, paint = std::move(paint)](const PaintRequest&) {
    paint(canvas.surface(), face);
  }});
  canvas_.setPlace(withShadow(place));
  canvas_.show(true);
}

}  // namespace fv
