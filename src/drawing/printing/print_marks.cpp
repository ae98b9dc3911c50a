#include "drawing/printing/print_marks.h"

namespace fv {

// Points from the pages to the marks, and from the middle of a registration mark to its ends.
static constexpr double Distance = 9, Reach = 9;

RectF upToMarks(const Surface& surface, const RectF& pages) {
  const double room = Distance * surface.facts().dotsPerInchX / 72;
  return {pages.left - room, pages.top - room, pages.right + room, pages.bottom + room};
}

void DrawPrinterMarks(Surface& surface, const RectF& pages) {
  constexpr double Length = 18, Width = 0.25;  // points
  const double point = surface.facts().dotsPerInchX / 72;
  const Pen pen{PenStyle::Solid, Black, Width * point};
  for (const double x : {pages.left, pages.right}) {
    surface.line({x, pages.top - (Distance + Length) * point}, {x, pages.top - Distance * point}, pen);
    surface.line({x, pages.bottom + Distance * point}, {x, pages.bottom + (Distance + Length) * point}, pen);
  }
  for (const double y : {pages.top, pages.bottom}) {
    surface.line({pages.left - (Distance + Length) * point, y}, {pages.left - Distance * point, y}, pen);
    surface.line({pages.right + Distance * point, y}, {pages.right + (Distance + Length) * point, y}, pen);
  }
}

void DrawRegistrationMarks(Surface& surface, const RectF& pages) {
  constexpr double Radius = 6, Width = 0.25;  // points; the cross stands out of its circle
  const double point = surface.facts().dotsPerInchX / 72;
  const Pen pen{PenStyle::Solid, Black, Width * point};
  const double x = (pages.left + pages.right) / 2, y = (pages.top + pages.bottom) / 2, out = (Distance + Reach) * point;
  for (const PointF at : {PointF{x, pages.top - out}, PointF{x, pages.bottom + out}, PointF{pages.left - out, y},
                          PointF{pages.right + out, y}}) {
    const double radius = Radius * point, reach = Reach * point;
    Path circle;
    circle.addEllipse({at.x - radius, at.y - radius, at.x + radius, at.y + radius});
    surface.path(circle, pen, Brush::none());
    surface.line({at.x - reach, at.y}, {at.x + reach, at.y}, pen);
    surface.line({at.x, at.y - reach}, {at.x, at.y + reach}, pen);
  }
}

LetterLine sheetLine(const Surface& surface, std::string_view text, double points) {
  return {text, {.family = "Arial", .size = points * surface.facts().dotsPerInchX / 72}};
}

void drawSheetText(Surface& surface, const RectF& pages, std::string_view text) {
  constexpr double Height = 7, Below = 18, BelowMarks = 32, Beside = 13;  // points, clear of the crop marks
  const double point = surface.facts().dotsPerInchX / 72;
  const LetterLine line = sheetLine(surface, text, Height);
  // On small pages it would run into the mark in the middle.
  const double room = (pages.right - pages.left) / 2 - (Beside + Reach) * point;
  const double below = line.width() < room ? Below : BelowMarks;
  line.draw(surface, {pages.left + Beside * point, pages.bottom + below * point});
}

}  // namespace fv
