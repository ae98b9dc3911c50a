#include "platform/desktop/look/bar_painter.h"

#include <QPainterPath>
#include <cmath>

#include "platform/desktop/look/qt_faces.h"
#include "platform/desktop/look/qt_screen_picture.h"
#include "platform/desktop/look/qt_theme.h"

namespace fv {
namespace {

using namespace faces;

constexpr int Beyond = 10;  // what rings and shadows take outside of a rectangle

// Painted into a picture of its own in the surface's resolution, then laid on its pixels one by one. The painter counts
// in pixels for the eye, so that lines stay lines on a fine screen.
template <class Paint>
void paintOn(Surface& surface, const Rect& rect, int beyond, const Paint& paint) {
  const DeviceFacts facts = surface.facts();
  const double scale = facts.interfaceScale();
  const Matrix toPixels = surface.mapping().then(Matrix::scaling(facts.fineness, facts.fineness));
  const PointF first = toPixels.map({double(rect.left), double(rect.top)});
  const PointF last = toPixels.map({double(rect.right), double(rect.bottom)});
  const int margin = int(std::ceil(beyond * scale));
  const Rect all{
      int(std::lround(std::min(first.x, last.x))) - margin, int(std::lround(std::min(first.y, last.y))) - margin,
      int(std::lround(std::max(first.x, last.x))) + margin, int(std::lround(std::max(first.y, last.y))) + margin};
  Image picture = Image::create(all.width(), all.height(), 32);
  if (picture.isNull() || toPixels.determinant() == 0) return;
  QImage view = viewOf(picture, scale);
  QPainter painter(&view);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setFont(qtFont(TypeUse::Base));
  const double edge = margin / scale;
  paint(painter, QRectF(edge, edge, all.width() / scale - 2 * edge, all.height() / scale - 2 * edge));
  painter.end();
  const Matrix back = toPixels.inverted();
  const PointF topLeft = back.map({double(all.left), double(all.top)});
  const PointF bottomRight = back.map({double(all.right), double(all.bottom)});
  surface.image({topLeft.x, topLeft.y, bottomRight.x, bottomRight.y}, picture,
                {0, 0, picture.width(), picture.height()});
}

bool isSmall(const QRectF& button) { return button.height() <= theme().measures.frameButton; }

// The tinted part: a pixel stays free around a button, so that neighbors never touch.
QRectF faceOf(const QRectF& button) { return isSmall(button) ? button : button.adjusted(1, 1, -1, -1); }

QRectF square(QPointF center, double side) { return {center.x() - side / 2, center.y() - side / 2, side, side}; }

void write(QPainter& painter, const QRectF& rect, int align, std::string_view text, Color color) {
  painter.setPen(toQt(color));
  painter.drawText(rect, align | Qt::AlignVCenter | Qt::TextSingleLine,
                   painter.fontMetrics().elidedText(toQt(text), Qt::ElideRight, int(std::ceil(rect.width()))));
}

void shadow(QPainter& painter, const QRectF& rect, double radius) {
  constexpr int Reach = 7;
  for (int d = Reach; d > 0; --d)
    box(painter, rect.adjusted(-d, 2 - d, d, 2 + d), radius + d, QColor(0, 0, 0, 3 * (Reach + 2 - d) / 2));
}

QFont smallFont(bool strong) {
  QFont font = qtFont(TypeUse::Small);
  if (strong) font.setWeight(QFont::DemiBold);
  return font;
}

}  // namespace

void paintIconButton(Surface& surface, const Rect& button, std::string_view name, const FaceState& state) {
  paintOn(surface, button, 1, [&](QPainter& painter, const QRectF& rect) {
    const Color color = barButton(painter, faceOf(rect), state);
    const double side = isSmall(rect) ? theme().measures.frameButton : theme().measures.icon;
    const QRectF place = square(rect.center(), side);
    icon(painter, QRectF(std::round(place.x()), std::round(place.y()), side, side), name, color);
  });
}

void paintTextButton(Surface& surface, const Rect& button, std::string_view text, const FaceState& state, int turned) {
  paintOn(surface, button, 1, [&](QPainter& painter, const QRectF& rect) {
    const Color color = barButton(painter, faceOf(rect), state);
    if (isSmall(rect)) painter.setFont(qtFont(TypeUse::Small));
    if (turned == 0) return write(painter, rect, Qt::AlignHCenter, text, color);
    painter.translate(rect.center());
    painter.rotate(90 * turned);
    write(painter, QRectF(-rect.height() / 2, -rect.width() / 2, rect.height(), rect.width()), Qt::AlignHCenter, text,
          color);
  });
}

void paintField(Surface& surface, const Rect& place, std::string_view text, FieldEnd end, const FaceState& state,
                std::string_view name) {
  paintOn(surface, place, 0, [&](QPainter& painter, const QRectF& rect) {
    const Color color = field(painter, rect, state, FieldPlace::Bar);
    double start = 10;
    if (!name.empty()) {
      const double side = theme().measures.icon;
      icon(painter, QRectF(rect.x() + 4, rect.y() + std::floor((rect.height() - side) / 2), side, side), name,
           state.enabled ? theme()[Role::TextSoft] : color);
      start = 8 + side;
    }
    if (end == FieldEnd::List) listArrow(painter, rect, state.enabled);
    if (end == FieldEnd::Arrows) stepArrows(painter, rect, state.enabled);
    write(painter, rect.adjusted(start, 0, end == FieldEnd::None ? -10 : -24, 0), Qt::AlignLeft, text, color);
  });
}

void paintSwatch(Surface& surface, const Rect& swatch, SwatchKind kind, Color color, const FaceState& state) {
  paintOn(surface, swatch, 4, [&](QPainter& painter, const QRectF& outside) {
    const double radius = theme().measures.swatchRadius;
    // The current one makes room for a line of the surface between its color and the ring.
    const QRectF rect = state.on ? outside.adjusted(1, 1, -1, -1) : outside;
    QPainterPath shape;
    shape.addRoundedRect(rect, radius, radius);
    if (kind == SwatchKind::Mixed) {
      painter.setClipPath(shape);
      const QPointF c = rect.center();
      painter.fillRect(QRectF(rect.topLeft(), c), QColor(0xE1, 0x57, 0x3F));
      painter.fillRect(QRectF(QPointF(c.x(), rect.y()), QPointF(rect.right(), c.y())), QColor(0x7A, 0xB8, 0x00));
      painter.fillRect(QRectF(QPointF(rect.x(), c.y()), QPointF(c.x(), rect.bottom())), QColor(0xFF, 0xD1, 0x00));
      painter.fillRect(QRectF(c, rect.bottomRight()), QColor(0x00, 0x57, 0xB8));
      painter.setClipping(false);
    } else {
      painter.fillPath(shape, kind == SwatchKind::None ? QColor(Qt::white) : toQt(color));
    }
    if (kind == SwatchKind::None) {
      painter.setPen(QPen(QColor(0xD1, 0x35, 0x2A), 1.5));
      painter.drawLine(rect.bottomLeft() + QPointF(2.5, -2.5), rect.topRight() + QPointF(-2.5, 2.5));
    }
    // Seen on white as on black.
    if (!state.on) box(painter, rect, radius, {}, QColor(153, 152, 154, 156));
    const double ring = radius + 2;
    if (state.on)
      focusRing(painter, outside.adjusted(-3, -3, 3, 3), ring + 1);
    else if (state.focus || state.hover)
      box(painter, outside.adjusted(-2, -2, 2, 2), ring, {}, qtColor(state.focus ? Role::Accent : Role::Edge));
    if (!state.enabled) {
      QColor veil = qtColor(Role::Surface);
      veil.setAlphaF(0.6f);
      painter.fillPath(shape, veil);
    }
  });
}

void paintSeparator(Surface& surface, const Rect& room) {
  paintOn(surface, room, 0, [&](QPainter& painter, const QRectF& rect) {
    const double length = theme().measures.separatorLine;
    const double x = std::floor(rect.center().x()), y = std::floor(rect.center().y());
    const bool upright = rect.height() >= rect.width();
    line(painter,
         upright ? QRectF(x, std::floor(y - length / 2), 1, length) : QRectF(std::floor(x - length / 2), y, length, 1),
         qtColor(Role::Line));
  });
}

// Each name takes what it needs, and they share the rest.
Rect trackTabRect(const Rect& track, std::span<const std::string> names, int index) {
  const QFontMetricsF metrics(smallFont(true));
  std::vector<double> ends{0};
  for (const std::string& name : names) ends.push_back(ends.back() + metrics.horizontalAdvance(toQt(name)));
  const double rest = (track.width() - 4 - ends.back()) / double(std::max<std::size_t>(1, names.size()));
  const auto at = [&](int i) { return track.left + 2 + int(std::lround(ends[std::size_t(i)] + i * rest)); };
  return {at(index), track.top + 2, at(index + 1), track.bottom - 2};
}

void paintTabTrack(Surface& surface, const Rect& track, std::span<const std::string> names, int current, int hover) {
  paintOn(surface, track, 0, [&](QPainter& painter, const QRectF& rect) {
    tabTrack(painter, rect);
    const Rect own{0, 0, int(rect.width()), int(rect.height())};
    for (int i = 0; i < int(names.size()); ++i) {
      const QRectF tab = toQt(trackTabRect(own, names, i));
      FaceState state;
      state.on = i == current;
      state.hover = i == hover;
      const Color color = trackTab(painter, tab, state);
      painter.setFont(smallFont(state.on));
      write(painter, tab, Qt::AlignHCenter, names[std::size_t(i)], color);
    }
  });
}

void paintProgress(Surface& surface, const Rect& bar, double done) {
  paintOn(surface, bar, 0, [&](QPainter& painter, const QRectF& rect) { progress(painter, rect, done); });
}

Rect captionButtonRect(const Rect& bar, CaptionButton button) {
  const int side = theme().measures.caption;
  const int right = bar.right - (button == CaptionButton::Close ? 2 : 2 + side - 2);
  if (button == CaptionButton::None || right - side < bar.left) return {};  // a narrow bar can only be closed
  return {right - side, bar.top, right, bar.top + side};
}

void paintFloatingBar(Surface& surface, const Rect& bar, std::string_view name, bool rolledUp, CaptionButton hover) {
  paintOn(surface, bar, Beyond, [&](QPainter& painter, const QRectF& outside) {
    const Measures& m = theme().measures;
    shadow(painter, outside, m.floatingRadius);
    painter.translate(outside.topLeft());
    const QRectF rect(QPointF(), outside.size());
    box(painter, rect, m.floatingRadius, qtColor(Role::Surface), qtColor(Role::EdgeSoft));
    const Rect own{0, 0, int(rect.width()), int(rect.height())};
    const auto button = [&](CaptionButton which) {
      const QRectF place = toQt(captionButtonRect(own, which));
      if (hover == which) box(painter, place.adjusted(3, 3, -3, -3), m.buttonRadius, qtColor(Role::Hover));
      return place.center();
    };
    const QColor soft = qtColor(Role::TextSoft);
    const int end = captionButtonRect(own, CaptionButton::Roll).left;
    cross(painter, button(CaptionButton::Close), soft);
    if (end == 0) return;
    arrow(painter, button(CaptionButton::Roll), rolledUp ? Arrow::Down : Arrow::Up, soft);
    constexpr int Start = 12, ShortWord = 30;
    if (end < Start + ShortWord) return;
    painter.setFont(smallFont(true));
    write(painter, QRectF(Start, 0, end - Start, m.caption), Qt::AlignLeft, name, theme()[Role::TextSoft]);
  });
}

void paintPanel(Surface& surface, const Rect& panel) {
  paintOn(surface, panel, Beyond, [&](QPainter& painter, const QRectF& rect) {
    const double radius = theme().measures.panelRadius;
    shadow(painter, rect, radius);
    box(painter, rect, radius, qtColor(Role::Panel), qtColor(Role::EdgeSoft));
  });
}

Rect withShadow(const Rect& panel) {
  return {panel.left - Beyond, panel.top - Beyond, panel.right + Beyond, panel.bottom + Beyond};
}

void paintDockStrip(Surface& surface, const Rect& strip) {
  paintOn(surface, strip, 0, [&](QPainter& painter, const QRectF& rect) {
    QColor fill = qtColor(Role::Accent);
    fill.setAlphaF(0.16f);
    box(painter, rect, theme().measures.buttonRadius, fill);
    box(painter, rect, theme().measures.buttonRadius, {}, qtColor(Role::Accent), 1.5);
  });
}

}  // namespace fv
