#include "drawing/view/ruler_marks.h"

#include <utility>

#include "drawing/view/drag.h"
#include "drawing/view/view_area.h"
#include "model/doors.h"
#include "model/edit_state.h"
#include "model/objects/geometry.h"
#include "model/objects/object_geometry.h"
#include "model/tool_state.h"
#include "model/view_words.h"
#include "platform/desktop/look/theme.h"

namespace fv {

namespace {
struct RulerMarks {
  std::optional<Rect> band;  // document units
  std::optional<Point> pointer;
};
RulerMarks& rulerMarks() { return session().part<RulerMarks>(); }
constexpr RulerAxis Axes[] = {RulerAxis::Horizontal, RulerAxis::Vertical};
constexpr int MoveOrigin = 5218;

// Draws on a ruler in the pixels of the page view.
class OnRuler {
 public:
  OnRuler(Surface& surface, const Rect& ruler) : surface_(surface), level_(surface.save()) {
    surface.setMapping(Matrix::translation(-ruler.left, -ruler.top).then(surface.mapping()));
  }
  ~OnRuler() { surface_.restore(level_); }
  OnRuler(const OnRuler&) = delete;
  OnRuler& operator=(const OnRuler&) = delete;

 private:
  Surface& surface_;
  int level_;
};
}  // namespace

static const Canvas& canvasOf(RulerAxis axis) {
  return axis == RulerAxis::Horizontal ? viewArea().horizontalRuler : viewArea().verticalRuler;
}

Rect rulerRect(RulerAxis axis) { return canvasOf(axis) ? canvasOf(axis).place() : Rect(); }

static void invalidate(RulerAxis axis, const Region& region) {
  const Rect ruler = rulerRect(axis);
  canvasOf(axis).invalidate(region.moved(-ruler.left, -ruler.top));
}

Rect GetRulerSelectionRect(RulerAxis axis, const Rect& ruler, const Rect& document) {
  static constexpr int Inset = 3;
  const Rect view = DocToScreenRect(document);
  const auto [left, right] = std::minmax(view.left, view.right);
  const auto [top, bottom] = std::minmax(view.top, view.bottom);
  if (axis == RulerAxis::Horizontal) return {left - 1, ruler.top + Inset, right + 1, ruler.bottom - Inset};
  return {ruler.left + Inset, top - 1, ruler.right - Inset, bottom + 1};
}

std::optional<Rect> shownRulerBand(RulerAxis axis) {
  const std::optional<Rect>& band = rulerMarks().band;
  return band ? std::optional(GetRulerSelectionRect(axis, rulerRect(axis), *band)) : std::nullopt;
}

static std::optional<Rect> bandFor(RulerUpdate what, const std::optional<Rect>& dragged) {
  if (what == RulerUpdate::Hide) return std::nullopt;
  if (dragged) return dragged;
  const ObjectRef object = GetCurrentObject();
  return object ? std::optional(GetObjectBounds(object)) : std::nullopt;
}

void UpdateRulers(RulerUpdate what, const std::optional<Rect>& dragged) {
  const std::optional<Rect> band = bandFor(what, dragged);
  if (band == rulerMarks().band) return;
  const auto bandRegion = [](RulerAxis axis) { return Region(shownRulerBand(axis).value_or(Rect())); };
  const Region before[] = {bandRegion(Axes[0]), bandRegion(Axes[1])};
  rulerMarks().band = band;
  for (int i = 0; i < 2; ++i) {
    invalidate(Axes[i], before[i].exclusiveOr(bandRegion(Axes[i])));
    canvasOf(Axes[i]).paintNow();
  }
}

void invalidateRulers() {
  for (RulerAxis axis : Axes) canvasOf(axis).invalidate();
}

void moveRulerOrigin(Point origin) {
  if (std::exchange(viewArea().rulerOrigin, origin) == origin) return;
  invalidateRulers();
  if (viewWords().interfaceWord & InterfaceOptions::GridDots) InvalidateView();
}

// A triangle that points to the page.
static void drawPointerMark(RulerAxis axis, Point pointer) {
  static constexpr int Height = 4, HalfWidth = 4;
  const bool across = axis == RulerAxis::Horizontal;
  const Rect ruler = rulerRect(axis);
  if (across && pointer.x < GetRulerOriginBox().right) return;
  const double at = (across ? pointer.x : pointer.y) + 0.5, tip = across ? ruler.bottom : ruler.right;
  Polygon triangle{{at - HalfWidth, tip - Height}, {at + HalfWidth, tip - Height}, {at, tip}};
  if (!across) {
    for (PointF& corner : triangle) std::swap(corner.x, corner.y);
  }
  Surface& marks = canvasOf(axis).marks();
  const OnRuler place(marks, ruler);
  marks.polygon(triangle, Pen::none(), Brush::solid(theme()[Role::Accent]));
}

void DrawRulerPointerMarks(std::optional<Point> pointer) {
  std::optional<Point>& shown = rulerMarks().pointer;
  if (pointer == shown) return;
  for (RulerAxis axis : Axes) {
    if (!canvasOf(axis)) continue;
    if (shown) drawPointerMark(axis, *shown);
    if (pointer) drawPointerMark(axis, *pointer);
  }
  shown = pointer;
}

Rect GetRulerOriginBox() {
  const bool both = viewArea().horizontalRuler.isShown() && viewArea().verticalRuler.isShown();
  const int side = theme().measures.ruler;
  return both ? Rect{0, 0, side, side} : Rect();
}

void UpdateRulerLayout() { invalidate(RulerAxis::Horizontal, GetRulerOriginBox()); }

// Two axes, and the way on which their zero point is pulled out. Icons are too large for this place.
static void paintCorner(Surface& surface, const Rect& corner) {
  const bool pulled = runningDragKind() == DragKind::ZeroPoint;
  surface.fillRect(corner, Brush::solid(theme()[pulled ? Role::Tint : Role::Ruler]));
  const Brush ink = Brush::solid(theme()[pulled ? Role::OnTint : Role::TextSoft]);
  static constexpr int Side = 18;
  const int edge = (corner.width() - Side) / 2;
  for (const Rect& part : {Rect{6, 3, 7, 14}, Rect{3, 6, 14, 7}, Rect{9, 9, 10, 10}, Rect{11, 11, 12, 12}}) {
    surface.fillRect(offsetRect(part, edge, edge), ink);
  }
  const Brush line = Brush::solid(theme()[Role::Line]);
  surface.fillRect(Rect{corner.right - 1, corner.top, corner.right, corner.bottom}, line);
  surface.fillRect(Rect{corner.left, corner.bottom - 1, corner.right, corner.bottom}, line);
}

static void paintScale(Surface& surface, RulerAxis axis) {
  const bool across = axis == RulerAxis::Horizontal;
  const Rect ruler = rulerRect(axis);
  const OnRuler place(surface, ruler);
  surface.fillRect(ruler, Brush::solid(theme()[Role::Ruler]));
  if (const std::optional<Rect> band = shownRulerBand(axis)) {
    surface.fillRect(*band, Brush::solid(theme()[Role::Accent].withAlpha(theme().dark ? 97 : 51)));
  }
  DrawRulerScale(surface, axis, ruler);
  const Rect edge = across ? Rect{ruler.left, ruler.bottom - 1, ruler.right, ruler.bottom}
                           : Rect{ruler.right - 1, ruler.top, ruler.right, ruler.bottom};
  surface.fillRect(edge, Brush::solid(theme()[Role::Line]));
  const Rect corner = GetRulerOriginBox();
  if (across && !corner.empty()) paintCorner(surface, corner);
}

void PaintRuler(RulerAxis axis, const Region& region) {
  paintScale(canvasOf(axis).surface(), axis);
  if (!rulerMarks().pointer) return;
  // The paint has taken away the pointer's mark there, and only there.
  Surface& marks = canvasOf(axis).marks();
  const int level = marks.save();
  marks.clipRegion(region);
  drawPointerMark(axis, *rulerMarks().pointer);
  marks.restore(level);
}

}  // namespace fv
