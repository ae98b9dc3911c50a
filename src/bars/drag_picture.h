// What is dragged, as a small window that follows the pointer.
#pragma once

#include <functional>

#include "platform/desktop/windows/window.h"

namespace fv {

class DragPicture {
 public:
  using Paint = std::function<void(Surface& surface, const Rect& face)>;

  DragPicture() = default;
  ~DragPicture() { canvas_.destroy(); }
  DragPicture(const DragPicture&) = delete;
  DragPicture& operator=(const DragPicture&) = delete;

  // The place on the screen, without the shadow.
  void show(const Window& owner, const Rect& place, Paint paint);
  void hide() { canvas_.show(false); }

 private:
  Canvas canvas_;
};

}  // namespace fv
