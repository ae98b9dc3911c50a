#include "drawing/view_scroll.h"

#include <cmath>
#include <numeric>

#include "drawing/interaction_slots.h"
#include "drawing/picture_hooks.h"
#include "drawing/ruler_marks.h"
#include "drawing/spread_layout.h"
#include "drawing/view_area.h"
#include "model/edit_state.h"
#include "model/frame_pages.h"
#include "model/geometry.h"
#include "platform/desktop/pointer.h"
#include "shared/event_waits.h"
#include "shared/program_state.h"
#include "shared/system_services.h"

namespace fv {

Point onPasteboard(Point origin) {
  return {std::clamp(origin.x, -PasteboardLimit, PasteboardLimit),
          std::clamp(origin.y, -PasteboardLimit, PasteboardLimit)};
}

void viewMoved() {
  UpdateScrollBars();
  invalidateRulers();
  drawingHooks().viewChanged();
}

// By how many pixels all that is shown moves; none when some of it would move by one more than the rest.
static std::optional<int> wholePixels(std::int64_t length, double scale) {
  const double pixels = double(length) * scale;
  const double whole = std::round(pixels);
  return std::abs(pixels - whole) < 1e-9 ? std::optional(int(whole)) : std::nullopt;
}

bool ScrollViewTo(Point origin) {
  ViewMapping& mapping = viewMapping();
  const Point to = onPasteboard(origin), from = std::exchange(mapping.origin, to);
  if (to == from) return false;
  const auto x = wholePixels(std::int64_t(from.x) - to.x, mapping.scaleX());
  const auto y = wholePixels(std::int64_t(from.y) - to.y, mapping.scaleY());
  if (x && y && redrawIsOn()) {
    programState().pageView.scroll(*x, *y);
  } else {
    InvalidateView();
  }
  viewMoved();
  return true;
}

// Pixels that are a whole number of document units together. Steps of so many move the picture as it is; where they
// would be too coarse, it is painted anew.
static int smoothStep(double resolution, int zoom) {
  const int step = zoom / std::gcd(int(resolution), zoom);
  return step <= 8 && resolution == std::floor(resolution) ? step : 1;
}

static int scrolled(int origin, int pixels, int zoom, double resolution) {
  if (pixels == 0) return origin;
  const int step = smoothStep(resolution, zoom);
  const int steps = std::abs(pixels) <= step ? (pixels < 0 ? -1 : 1) : int(std::lround(double(pixels) / step));
  // Origins that lie on pixels keep what is shown from trembling.
  const double place = std::round(origin * (zoom / resolution) / step) + steps;
  return ClampCoord(std::llround(place * step * resolution / zoom));
}

bool ScrollViewBy(int pixelsX, int pixelsY) {
  const ViewMapping& mapping = viewMapping();
  return ScrollViewTo({scrolled(mapping.origin.x, pixelsX, mapping.zoom, mapping.resolutionX),
                       scrolled(mapping.origin.y, pixelsY, mapping.zoom, mapping.resolutionY)});
}

void scrollBarMoved(bool horizontal, int position) {
  const Rect visible = ScreenToDocRect(GetVisibleArea());
  const int moved = position - (horizontal ? visible.left : visible.top);
  if (horizontal) {
    ScrollViewBy(DocToScreenLength(moved), 0);
  } else {
    ScrollViewBy(0, DocToScreenLengthY(moved));
  }
}

void UpdateScrollBars() {
  const Canvas& view = programState().pageView;
  if (!(viewWords().preferences & Preferences::ScrollBars)) {
    view.hideScrollBar(true);
    view.hideScrollBar(false);
    return;
  }
  const Rect visible = ScreenToDocRect(GetVisibleArea());
  const auto range = [](int length, int pixel) {
    return ScrollRange{-PasteboardLimit, PasteboardLimit, length, std::max(pixel, length / 20)};
  };
  view.setScrollBar(true, range(visible.width(), ScreenToDocLength(1)), visible.left);
  view.setScrollBar(false, range(visible.height(), ScreenToDocLengthY(1)), visible.top);
}

// The smallest move that brings a stretch into a longer one; of one that is too long, its start.
static int moveInto(int from, int to, int areaFrom, int areaTo) {
  if (from < areaFrom || to - from > areaTo - areaFrom) return from - areaFrom;
  return std::max(0, to - areaTo);
}

void scrollToFrame(FramePageId page, int flags) {
  const PageObject* box = PageBoxItem(page);
  if (!box) return;
  const Rect area = GetVisibleArea(), frame = DocToScreenRect(box->bounds);
  const bool whole = flags & 2;
  if (!whole && frame.intersects(area)) return;
  ScrollViewBy(moveInto(frame.left, frame.right, area.left, area.right),
               moveInto(frame.top, frame.bottom, area.top, area.bottom));
}

static constexpr int AutoScrollTimer = 14532;
static constexpr int AutoScrollInterval = 100;  // milliseconds
static constexpr int AutoScrollEdge = 8;        // pixels

static int autoScrollStep(int from, int to, int first, int last, int length) {
  const int outside = from < first ? from - first : std::max(0, to - last);
  if (outside == 0) return 0;
  const int step = std::clamp(std::abs(outside), AutoScrollEdge, std::max(AutoScrollEdge, length / 4));
  return outside < 0 ? -step : step;
}

static Point pointerInView() { return programState().pageView.fromScreen(pointerPosition()); }

static void autoScrollAgain(int flags) {
  if (!SafeGetKeyState(MouseButton::Left)) return StopTimer(AutoScrollTimer);
  if (!AutoScrollPageView(std::nullopt, flags) || !toolState().interactionRunning) return;
  ToolState& tool = toolState();
  tool.currentPoint = ScreenToDocPoint(pointerInView());
  interactionMode().drag.dragStepProc();
  tool.previousPoint = tool.currentPoint;
}

bool AutoScrollPageView(std::optional<Point> point, int flags, int lineHeight) {
  const bool atPointer = !point || (flags & AutoScrollFlags::AtPointer);
  const Point at = atPointer                                ? pointerInView()
                   : flags & AutoScrollFlags::DocumentPoint ? DocToScreenPoint(*point)
                   : flags & AutoScrollFlags::ClientPoint   ? *point
                                                            : programState().pageView.fromScreen(*point);
  const int axes = flags & (AutoScrollFlags::NotAcross | AutoScrollFlags::NotDown);
  const bool asked = flags & AutoScrollFlags::AtPointer;
  const bool across = asked ? axes != AutoScrollFlags::NotDown : !(axes & AutoScrollFlags::NotAcross);
  const bool down = asked ? axes != AutoScrollFlags::NotAcross : !(axes & AutoScrollFlags::NotDown);

  const Rect visible = GetVisibleArea();
  const Rect area = InflateRectClamped(visible, -AutoScrollEdge, -AutoScrollEdge);
  const int dx = across ? autoScrollStep(at.x, at.x, area.left, area.right, visible.width()) : 0;
  const int dy =
      down ? autoScrollStep(at.y, at.y + DocToScreenLengthY(lineHeight), area.top, area.bottom, visible.height()) : 0;
  if ((dx == 0 && dy == 0) || !ScrollViewBy(dx, dy)) {
    StopTimer(AutoScrollTimer);
    return false;
  }
  UpdateRulers(RulerUpdate::Tracking);
  UpdateWindowImmediate();
  if (SafeGetKeyState(MouseButton::Left)) {
    const int again = AutoScrollFlags::AtPointer | (across && down ? 0 : across ? 1 : 2);
    StartTimer(AutoScrollTimer, AutoScrollInterval, [again] { autoScrollAgain(again); });
  }
  return true;
}

}  // namespace fv
