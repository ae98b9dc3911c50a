// Our outlines, matrices and pens as the toolkit's, and back.
#pragma once

#include <QPainterPath>
#include <QPen>
#include <QTransform>

#include "platform/graphics/surface.h"

namespace fv {

inline QTransform toQt(const Matrix& m) { return {m.a, m.b, m.c, m.d, m.dx, m.dy}; }

inline QPainterPath toQt(const Path& path, FillRule rule) {
  QPainterPath result;
  result.setFillRule(rule == FillRule::Winding ? Qt::WindingFill : Qt::OddEvenFill);
  const PointF* p = path.points.data();
  const auto at = [&](int i) { return QPointF(p[i].x, p[i].y); };
  for (const Path::Step step : path.steps) {
    switch (step) {
      case Path::Step::Move:
        result.moveTo(at(0)), p += 1;
        break;
      case Path::Step::Line:
        result.lineTo(at(0)), p += 1;
        break;
      case Path::Step::Quad:
        result.quadTo(at(0), at(1)), p += 2;
        break;
      case Path::Step::Cubic:
        result.cubicTo(at(0), at(1), at(2)), p += 3;
        break;
      case Path::Step::Close:
        result.closeSubpath();
        break;
    }
  }
  return result;
}

inline Path fromQt(const QPainterPath& path) {
  Path result;
  for (int i = 0; i < path.elementCount(); ++i) {
    const auto at = [&](int k) { return PointF(path.elementAt(k).x, path.elementAt(k).y); };
    switch (path.elementAt(i).type) {
      case QPainterPath::MoveToElement:
        result.moveTo(at(i));
        break;
      case QPainterPath::LineToElement:
        result.lineTo(at(i));
        break;
      case QPainterPath::CurveToElement:
        result.cubicTo(at(i), at(i + 1), at(i + 2)), i += 2;
        break;
      case QPainterPath::CurveToDataElement:
        break;
    }
  }
  return result;
}

// For the line that penCentre gives, in black.
QPen qtPen(const Pen& pen, double dotsPerInch);

}  // namespace fv
