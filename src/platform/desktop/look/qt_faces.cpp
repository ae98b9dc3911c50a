/*
 * Paints the faces of controls from a rectangle, a state and the current theme. Most shapes go
 * through box(), which moves edges onto whole screen pixels, while arrows, crosses and ticks go
 * through stroke(); both leave the painter's settings as they found them. Functions for buttons,
 * fields and tabs return the color for the text or icon that the caller then paints on top.
 * Nothing is kept between calls.
 */
#include "platform/desktop/look/qt_faces.h"

#include <QPainterPath>
#include <algorithm>

#include "platform/desktop/look/icons.h"
#include "platform/desktop/look/qt_theme.h"

namespace fv::faces {
namespace {

// Undoes pen, brush and antialiasing at the end of its scope. Saves and restores of a painter
// nest, so it must be left in the reverse order of entry.
class Smooth {
 public:
  explicit Smooth(QPainter& painter) : painter_(painter) {
    painter_.save();
    painter_.setRenderHint(QPainter::Antialiasing);
  }
  ~Smooth() { painter_.restore(); }

 private:
  QPainter& painter_;
};

void stroke(QPainter& painter, std::initializer_list<QPointF> points, const QColor& color, double width,
            Qt::PenCapStyle cap = Qt::FlatCap) {
  const Smooth smooth(painter);
  painter.setPen(QPen(color, width, Qt::SolidLine, cap, cap == Qt::RoundCap ? Qt::RoundJoin : Qt::MiterJoin));
  painter.setBrush(Qt::NoBrush);
  painter.drawPolyline(std::data(points), int(points.size()));
}

constexpr double ArrowWidth = 1.5;
constexpr double TickWidth = 1.8;
// The knob and the frame of a swatch have a finer line than fields.
constexpr double KnobEdge = 0.6;

// Scales the channels toward black: 200 at 0.82 becomes 164. The result is opaque whatever the
// role's alpha.
QColor shaded(Role role, double light) {
  const QColor color = qtColor(role);
  return QColor::fromRgbF(float(color.redF() * light), float(color.greenF() * light), float(color.blueF() * light));
}

// How many pixels of the screen make one of ours; 0 where no scale says it, as in what is turned.
double scaleOf(const QPainter& painter) {
  const QTransform& t = painter.deviceTransform();
  // Types up to TxScale exclude rotation and shear. The 0 equals its own floor, as whole scales
  // do, so both onPixels() return early for it and don't divide by it.
  return t.type() <= QTransform::TxScale && t.m11() == t.m22() ? t.m11() : 0;
}

// On a screen whose scale has a fraction an edge would lie across its pixels, now here, now there.
QRectF onPixels(const QPainter& painter, const QRectF& rect) {
  const double scale = scaleOf(painter);
  if (scale == std::floor(scale)) return rect;
  // Rounds the edges rather than the width, so neighbors that share an edge still share it. At 1.5
  // an extent from 1 to 11 maps to 1.5 to 16.5, rounds to 2 to 17 and comes back as 1.33 to 11.33.
  const QRectF there = painter.deviceTransform().mapRect(rect);
  const QPointF first(std::round(there.left()), std::round(there.top()));
  const QPointF last(std::round(there.right()), std::round(there.bottom()));
  return painter.deviceTransform().inverted().mapRect(QRectF(first, last));
}

double onPixels(const QPainter& painter, double width) {
  const double scale = scaleOf(painter);
  // Rounds down but keeps at least one screen pixel: at 1.25 a line of 1 covers one pixel and
  // returns 0.8, and so does one of 0.6.
  return scale == std::floor(scale) ? width : std::max(1., std::floor(width * scale)) / scale;
}

// Left and right of a value that is painted into it, all on whole pixels.
QRectF middle(const QRectF& rect, double height) {
  // Rounding down keeps the offset whole: 4 within a height of 25 starts at 10, not 10.5.
  return {rect.x(), rect.y() + std::floor((rect.height() - height) / 2), rect.width(), height};
}

}  // namespace

// A part of 0 gives the first color, 1 the second; from 30 to 50 at 0.8 gives 46. Beyond that
// range a channel can leave 0 to 255 and wrap. Alpha comes from the first color.
Color mix(Color from, Color to, double part) {
  const auto step = [&](int a, int b) { return std::uint8_t(std::lround(a + (b - a) * part)); };
  return {step(from.red, to.red), step(from.green, to.green), step(from.blue, to.blue), from.alpha};
}

// An invalid color means that this part is not painted: without a fill the inside stays as it was,
// without a border the fill takes the whole place. The border lies inside the place.
void box(QPainter& painter, const QRectF& place, double radius, const QColor& fill, const QColor& border,
         double lineWidth) {
  const QRectF rect = onPixels(painter, place);
  const double width = onPixels(painter, lineWidth);
  const Smooth smooth(painter);
  painter.setPen(Qt::NoPen);
  if (border.isValid() && width > 0) {
    // Filled twice, so that no line of the fill shines through at the corners.
    QPainterPath frame;
    frame.addRoundedRect(rect, radius, radius);
    const QRectF inside = rect.adjusted(width, width, -width, -width);
    QPainterPath hole;
    // The inner radius shrinks by the line width, so the border is equally thick around the
    // corner: 4 outside with a line of 1 gives 3 inside.
    hole.addRoundedRect(inside, std::max(0., radius - width), std::max(0., radius - width));
    if (fill.isValid()) painter.fillPath(hole, fill);
    // Paths fill by the odd-even rule, so adding the hole leaves just the ring. The fill above
    // needs the hole on its own and therefore comes first.
    frame.addPath(hole);
    painter.fillPath(frame, border);
  } else if (fill.isValid()) {
    painter.setBrush(fill);
    painter.drawRoundedRect(rect, radius, radius);
  }
}

void line(QPainter& painter, const QRectF& rect, const QColor& color) {
  QRectF place = onPixels(painter, rect);
  // The shorter side is the thickness. Rounded edges alone would make it vary: at 1.5 a line of 1
  // covers two pixels at x 0 but one at x 1. Setting it afterwards gives one pixel in both places.
  if (rect.width() < rect.height())
    place.setWidth(onPixels(painter, rect.width()));
  else
    place.setHeight(onPixels(painter, rect.height()));
  painter.fillRect(place, color);
}

// The ring lies within the given rectangle, so callers widen the rectangle and the radius by the
// gap they want.
void focusRing(QPainter& painter, const QRectF& outside, double radius) {
  box(painter, outside, radius, {}, qtColor(Role::Accent), theme().measures.focusRing);
}

void arrow(QPainter& painter, QPointF center, Arrow to, const QColor& color, double reach) {
  const double half = reach / 2;
  // Takes a point as distance toward the tip and distance sideways, so one set of points serves
  // four directions. Down with a reach of 4 gives (-4, -2), (0, 2), (4, -2) around the center.
  const auto at = [&](double along, double across) {
    switch (to) {
      case Arrow::Up:
        return center + QPointF(across, -along);
      case Arrow::Down:
        return center + QPointF(across, along);
      case Arrow::Left:
        return center + QPointF(-along, across);
      case Arrow::Right:
        break;
    }
    return center + QPointF(along, across);
  };
  stroke(painter, {at(-half, -reach), at(half, 0), at(-half, reach)}, color, ArrowWidth, Qt::RoundCap);
}

void cross(QPainter& painter, QPointF c, const QColor& color, double reach) {
  stroke(painter, {{c.x() - reach, c.y() - reach}, {c.x() + reach, c.y() + reach}}, color, ArrowWidth);
  stroke(painter, {{c.x() - reach, c.y() + reach}, {c.x() + reach, c.y() - reach}}, color, ArrowWidth);
}

// Disabled is decided first and hides default, hover and focus. Pressed wins over hover.
Color pushButton(QPainter& painter, const QRectF& rect, const FaceState& state, bool isDefault) {
  const Theme& now = theme();
  const double radius = now.measures.buttonRadius;
  if (!state.enabled) {
    box(painter, rect, radius, {}, qtColor(Role::Line));
    return now[Role::TextOff];
  }
  if (isDefault) {
    box(painter, rect, radius, shaded(Role::Accent, state.pressed ? 0.82 : state.hover ? 0.91 : 1));
    // On the accent fill a ring in the accent would not show, so it is drawn inside in the color
    // of the text.
    if (state.focus) box(painter, rect.adjusted(2, 2, -2, -2), radius - 1, {}, qtColor(Role::OnAccent), ArrowWidth);
    return now[Role::OnAccent];
  }
  // In the dark a button stands out from the fields by being lighter than what it lies on.
  const Color plain = now.dark ? mix(now[Role::Panel], now[Role::Hover], 0.8) : now[Role::Field];
  const Color fill = state.pressed ? now[Role::Press] : state.hover ? now[Role::Hover] : plain;
  if (state.focus)
    box(painter, rect, radius, toQt(fill), qtColor(Role::Accent), now.measures.focusRing);
  else
    box(painter, rect, radius, toQt(fill), qtColor(Role::Edge));
  return now[Role::Text];
}

// A button that is enabled but neither on, hovered nor pressed gets no face, so the bar shows
// through. One that is on keeps its tint when disabled.
Color barButton(QPainter& painter, const QRectF& rect, const FaceState& state) {
  const Theme& now = theme();
  // Low buttons get a smaller radius, at most a fifth of their height: 4 for a height of 20.
  const double radius = std::min<double>(now.measures.buttonRadius, rect.height() / 5);
  if (state.on)
    box(painter, rect, radius,
        qtColor(state.enabled && (state.hover || state.pressed) ? Role::TintStrong : Role::Tint));
  else if (state.enabled && (state.hover || state.pressed))
    box(painter, rect, radius, qtColor(state.pressed ? Role::Press : Role::Hover));
  if (state.focus) focusRing(painter, rect.adjusted(-1, -1, 1, 1), radius + 1);
  return now[!state.enabled ? Role::TextOff : state.on ? Role::OnTint : Role::Text];
}

Color field(QPainter& painter, const QRectF& rect, const FaceState& state, FieldPlace place, bool wrong) {
  const Theme& now = theme();
  const double radius = now.measures.fieldRadius;
  if (!state.enabled) {
    box(painter, rect, radius, qtColor(Role::Surface), qtColor(Role::Line));
    return now[Role::TextOff];
  }
  const bool bar = place == FieldPlace::Bar;
  // In a bar the border is a step softer and reaches on hover what other fields show at rest.
  const Role edge = state.hover ? (bar ? Role::Edge : Role::TextSoft) : (bar ? Role::EdgeSoft : Role::Edge);
  // A wrong value takes the thick border even without focus, and its color wins over that of
  // focus.
  if (state.focus || wrong)
    box(painter, rect, radius, qtColor(Role::Field), qtColor(wrong ? Role::Error : Role::Accent),
        now.measures.focusRing);
  else
    box(painter, rect, radius, qtColor(Role::Field), qtColor(edge));
  return now[Role::Text];
}

// 0 is empty, 1 a tick and 2 a dash.
void checkBox(QPainter& painter, const QRectF& rect, int checked, const FaceState& state) {
  constexpr double radius = 4;
  const QColor full = qtColor(state.enabled ? Role::Accent : Role::TextOff);
  if (checked == 0)
    box(painter, rect, radius, qtColor(state.enabled ? Role::Field : Role::Surface),
        qtColor(!state.enabled ? Role::TextOff
                : state.hover  ? Role::TextSoft
                               : Role::Edge));
  else
    box(painter, rect, radius, full);
  // The offsets count from the corner and don't scale. They suit a box of 16, where the dash from
  // 4 to 12 lies in the middle.
  const auto at = [&](double x, double y) { return QPointF(rect.x() + x, rect.y() + y); };
  if (checked == 1)
    stroke(painter, {at(4.2, 8.4), at(6.9, 11), at(12, 5.3)}, qtColor(Role::OnAccent), TickWidth, Qt::RoundCap);
  if (checked == 2) stroke(painter, {at(4, 8), at(12, 8)}, qtColor(Role::OnAccent), TickWidth, Qt::RoundCap);
  if (state.focus) focusRing(painter, rect.adjusted(-3, -3, 3, 3), radius + 3);
}

void radioButton(QPainter& painter, const QRectF& rect, const FaceState& state) {
  const double radius = rect.width() / 2;
  if (state.on) {
    box(painter, rect, radius, qtColor(state.enabled ? Role::Accent : Role::TextOff));
    // The dot is inset by a fixed 5: a button of 16 gets one of 6 with radius 3.
    box(painter, rect.adjusted(5, 5, -5, -5), radius - 5, qtColor(Role::OnAccent));
  } else {
    box(painter, rect, radius, qtColor(state.enabled ? Role::Field : Role::Surface),
        qtColor(!state.enabled ? Role::TextOff
                : state.hover  ? Role::TextSoft
                               : Role::Edge));
  }
  if (state.focus) focusRing(painter, rect.adjusted(-3, -3, 3, 3), radius + 3);
}

void listArrow(QPainter& painter, const QRectF& field, bool enabled) {
  arrow(painter, {field.right() - 13.5, std::floor(field.center().y()) - 0.5}, Arrow::Down,
        qtColor(enabled ? Role::TextSoft : Role::TextOff));
}

// A pressed value of 1 marks the upper arrow, -1 the lower; any other marks neither.
void stepArrows(QPainter& painter, const QRectF& field, bool enabled, int pressed) {
  const QPointF middle(field.right() - 11.5, std::floor(field.center().y()) - 0.5);
  const auto color = [&](int step) {
    return qtColor(!enabled ? Role::TextOff : pressed == step ? Role::Accent : Role::TextSoft);
  };
  arrow(painter, {middle.x(), middle.y() - 4.5}, Arrow::Up, color(1), 3);
  arrow(painter, {middle.x(), middle.y() + 4.5}, Arrow::Down, color(-1), 3);
}

void slider(QPainter& painter, const QRectF& rect, double value, const FaceState& state) {
  constexpr double knob = 14;
  const QRectF track = middle(rect, 4);
  // The knob travels the width less its own, so it stays within the rectangle at both ends: with a
  // width of 114 and a value of 0.25 it starts 25 from the left.
  const double x = rect.x() + std::round((rect.width() - knob) * std::clamp(value, 0., 1.));
  box(painter, track, 2, qtColor(Role::Press));
  const QColor filled = qtColor(state.enabled ? Role::Accent : Role::TextOff);
  // The filled part ends below the middle of the knob, which is painted later and covers the end.
  box(painter, {track.x(), track.y(), x + knob / 2 - track.x(), 4}, 2, filled);
  QColor edge = qtColor(Role::Edge);
  edge.setAlphaF(KnobEdge);
  const QRectF round(x, middle(rect, knob).y(), knob, knob);
  const QColor face = qtColor(theme().dark ? Role::Text : Role::Field);
  box(painter, round, knob / 2, face);
  // A second call, because box() leaves the fill out under its border: the translucent edge would
  // let the track show through instead of the face.
  box(painter, round, knob / 2, {}, edge);
  if (state.focus) focusRing(painter, round.adjusted(-3, -3, 3, 3), knob / 2 + 3);
}

void progress(QPainter& painter, const QRectF& rect, double done) {
  const double height = theme().measures.progress;
  const QRectF track = middle(rect, height);
  box(painter, track, height / 2, qtColor(Role::Press));
  const double width = std::round(track.width() * std::clamp(done, 0., 1.));
  if (width <= 0) return;
  painter.save();
  QPainterPath whole;
  whole.addRoundedRect(track, height / 2, height / 2);
  // Intersecting keeps a clip that the caller has set. It also holds the bar inside the track
  // where the least width below exceeds it.
  painter.setClipPath(whole, Qt::IntersectClip);
  // A bar narrower than its height could not have full round ends: with a height of 6, a width of
  // 2 is drawn as 6.
  box(painter, {track.x(), track.y(), std::max(width, height), height}, height / 2, qtColor(Role::Accent));
  painter.restore();
}

void scrollHandle(QPainter& painter, const QRectF& handle, const FaceState& state) {
  QColor color = qtColor(Role::TextSoft);
  color.setAlphaF(state.pressed ? 0.8f : state.hover ? 0.62f : 0.45f);
  // Half the shorter side rounds the ends fully, whether the handle lies or stands. Disabled
  // paints nothing.
  if (state.enabled) box(painter, handle, std::min(handle.width(), handle.height()) / 2, color);
}

void tabTrack(QPainter& painter, const QRectF& rect) {
  box(painter, rect, theme().measures.fieldRadius, qtColor(Role::Press));
}

Color trackTab(QPainter& painter, const QRectF& rect, const FaceState& state) {
  const Theme& now = theme();
  // Just the current tab has a face; hovering another changes no more than its text color.
  if (state.on) box(painter, rect, 3, now.dark ? QColor(0x5A, 0x5F, 0x69) : qtColor(Role::Panel));
  if (state.focus) focusRing(painter, rect, 3);
  return now[!state.enabled ? Role::TextOff : state.on || state.hover ? Role::Text : Role::TextSoft];
}

void icon(QPainter& painter, const QRectF& rect, std::string_view name, Color color) {
  // Joins the screen's ratio with the painter's own scale, so the picture is made in screen
  // pixels: a width of 16 at 1.5 asks for 24. The side comes from the width, so the rectangle
  // should be square.
  const double scale = painter.device()->devicePixelRatioF() * painter.transform().m11();
  const Image& picture = iconImage(name, int(std::lround(rect.width())), color, scale);
  if (!picture.isNull()) painter.drawImage(onPixels(painter, rect), viewOf(picture));
}

}  // namespace fv::faces
