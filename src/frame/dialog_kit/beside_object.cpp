#include "frame/dialog_kit/beside_object.h"

#include "drawing/view/view_area.h"
#include "drawing/view/view_mapping.h"
#include "model/objects/geometry.h"
#include "platform/desktop/windows/event_loop.h"
#include "shared/program_state.h"

namespace fv {

static void moveNow(const Dialog& dialog, const Rect& object) {
  const Canvas& view = programState().pageView;
  const Point corner = view.toScreen({0, 0});
  const Rect seen = offsetRect(GetVisibleArea(), corner.x, corner.y);
  const Rect hidden = offsetRect(DocToScreenRect(object), corner.x, corner.y);
  const Rect now = dialog.window().place();
  if (now.intersected(hidden).empty()) return;
  static constexpr int Distance = 20;
  const int left = seen.left + Distance, right = seen.right - Distance - now.width();
  const int top = seen.top + 2 * Distance, bottom = seen.bottom - Distance - now.height();  // below its title bar
  for (const Point place : {Point{right, bottom}, {right, top}, {left, bottom}, {left, top}}) {
    const Rect there{place.x, place.y, place.x + now.width(), place.y + now.height()};
    if (there.intersected(hidden).empty()) return dialog.window().setPlace(there);
  }
}

void moveBeside(const Dialog& dialog, const Rect& place) {
  post([dialog, place] {
    if (dialog) moveNow(dialog, place);
  });
}

}  // namespace fv
