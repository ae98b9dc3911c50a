#include "drawing/view/view_scroll.h"

#include <cmath>
#include <numeric>

#include "drawing/picture_hooks.h"
#include "drawing/view/drag.h"
#include "drawing/view/ruler_marks.h"
#include "drawing/view/spread_layout.h"
#include "drawing/view/view_area.h"
#include "model/doors.h"
#include "model/frames/frame_pages.h"
#include "model/objects/geometry.h"
#include "platform/desktop/windows/pointer.h"
#include "shared/event_waits.h"
#include "shared/program_state.h"
#include "shared/system_services.h"

namespace fv {

// A text without a frame may grow out of it.
static int footInReach() {
  int foot = PasteboardLimit;
  if (!shownList()) return foot;
  for (const PageObject& object : shownList()->objects) {
    if (object.isText()) foot = std::max(foot, object.bounds.bottom);
  }
  return foot;
}

Point inReach(Point origin) {
  return {std::clamp(origin.x, -PasteboardLimit, PasteboardLimit),
          std::clamp(origin.y, -PasteboardLimit, footInReach())};
}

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
  const Point to = inReach(origin), from = std::exchange(mapping.origin, to);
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
  const auto range = [](int end, int length, int pixel) {
    return ScrollRange{-PasteboardLimit, end, length, std::max(pixel, length / 20)};
  };
  view.setScrollBar(true, range(PasteboardLimit, visible.width(), ScreenToDocLength(1)), visible.left);
  view.setScrollBar(false, range(footInReach(), visible.height(), ScreenToDocLengthY(1)), visible.top);
}

// The smallest move that brings a stretch into a longer one; of one that is too long, its start.
static int moveInto(int from, int to, int areaFrom, int areaTo) {
  if (from < areaFrom || to - from > areaTo - areaFrom) return from - areaFrom;
  return std::max(0, to - areaTo);
}

void scrollToRect(const Rect& document, ScrollUntil until) {
  const Rect area = GetVisibleArea(), rect = DocToScreenRect(document);
  if (until == ScrollUntil::PartSeen && rect.intersects(area)) return;
  ScrollViewBy(moveInto(rect.left, rect.right, area.left, area.right),
               moveInto(rect.top, rect.bottom, area.top, area.bottom));
}

void scrollToFrame(FramePageId page, ScrollUntil until) {
  if (const PageObject* box = PageBoxItem(page)) scrollToRect(box->bounds, until);
}

// ---- At the edge

static constexpr int Edge = 8;  // pixels inside of the view that count as its edge: a full screen has none outside

static int outside(int from, int to, int first, int last) {
  return from < first ? from - first : std::max(0, to - last);
}

bool AutoScrollPageView(Point document, int lineHeight) {
  const Point at = DocToScreenPoint(document);
  const Rect visible = GetVisibleArea(), area = InflateRectClamped(visible, -Edge, -Edge);
  const auto step = [](int way, int length) {
    if (way == 0) return 0;
    const int pixels = std::clamp(std::abs(way), Edge, std::max(Edge, length / 4));
    return way < 0 ? -pixels : pixels;
  };
  const int dx = step(outside(at.x, at.x, area.left, area.right), visible.width());
  const int dy = step(outside(at.y, at.y + DocToScreenLengthY(lineHeight), area.top, area.bottom), visible.height());
  if ((dx == 0 && dy == 0) || !ScrollViewBy(dx, dy)) return false;
  UpdateWindowImmediate();
  return true;
}

namespace {

// Slow at first, so that the pointer can be brought back in time; faster the longer and the farther it is outside.
// Within the view it waits, as something may just be laid down there: over the edge of a page that is shown whole.
class EdgeScroll {
 public:
  void watch(Point pointer, FreeAxes axes) {
    axes_ = axes;
    if (beyond(pointer) == Point()) return stop();
    if (std::exchange(runs_, true)) return;
    ticks_ = waited_ = 0;
    owed_ = {};
    StartTimer(Timer, Interval, [this] { tick(); });
  }
  void stop() {
    if (std::exchange(runs_, false)) StopTimer(Timer);
  }

 private:
  static constexpr int Timer = 14532, Interval = 40;  // milliseconds
  static constexpr int Wait = 25;                     // ticks

  Point beyond(Point at) const {
    const Rect area = InflateRectClamped(GetVisibleArea(), -Edge, -Edge);
    return {axes_ == FreeAxes::Down ? 0 : outside(at.x, at.x, area.left, area.right),
            axes_ == FreeAxes::Across ? 0 : outside(at.y, at.y, area.top, area.bottom)};
  }

  // Pixels until the next tick.
  double speed(int way) const {
    static constexpr double First = 1.5, Growth = 0.12, Most = 30, Pull = 60;
    const double pixels = std::min(Most, (First + Growth * ticks_) * (1 + std::abs(way) / Pull));
    return way < 0 ? -pixels : way > 0 ? pixels : 0;
  }

  // The picture moves by some pixels at once, so short ways wait until they are long enough.
  static int take(double& owed) {
    if (std::abs(owed) < Edge) return 0;
    const int pixels = int(owed);
    owed -= pixels;
    return pixels;
  }

  void tick() {
    const auto pointer = [] { return programState().pageView.fromScreen(pointerPosition()); };
    const Point way = beyond(pointer());
    if (!runningDrag() || !SafeGetKeyState(MouseButton::Left) || way == Point()) return stop();
    if (GetVisibleArea().contains(pointer()) && ++waited_ < Wait) return;
    ++ticks_;
    owed_.x += speed(way.x);
    owed_.y += speed(way.y);
    const int dx = take(owed_.x), dy = take(owed_.y);
    if (dx == 0 && dy == 0) return;
    if (!ScrollViewBy(dx, dy)) return stop();
    UpdateRulers(RulerUpdate::Tracking);
    UpdateWindowImmediate();
    stepDrag(ScreenToDocPoint(pointer()));
  }

  bool runs_ = false;
  int ticks_ = 0, waited_ = 0;
  PointF owed_;  // pixels
  FreeAxes axes_ = FreeAxes::Both;
};

}  // namespace

void scrollAtEdge(FreeAxes axes) {
  if (!programState().pageView || !(viewWords().interfaceWord & InterfaceOptions::Autoscroll)) return;
  session().part<EdgeScroll>().watch(DocToScreenPoint(toolState().currentPoint), axes);
}

void endScrollAtEdge() { session().part<EdgeScroll>().stop(); }

}  // namespace fv
