// Our plain values as the toolkit's, and back.
#pragma once

#include <QColor>
#include <QFont>
#include <QImage>
#include <QPointF>
#include <QRectF>
#include <string_view>

#include "platform/graphics/image.h"
#include "platform/graphics/surface.h"

namespace fv {

inline QColor toQt(Color c) { return {c.red, c.green, c.blue, c.alpha}; }
inline QPoint toQt(Point p) { return {p.x, p.y}; }
inline QPointF toQt(PointF p) { return {p.x, p.y}; }
inline QSize toQt(Size s) { return {s.width, s.height}; }
inline QRect toQt(const Rect& r) { return {r.left, r.top, r.width(), r.height()}; }
inline QRectF toQt(const RectF& r) { return {r.left, r.top, r.width(), r.height()}; }
inline QString toQt(std::string_view text) { return QString::fromUtf8(text.data(), qsizetype(text.size())); }

inline Color fromQt(const QColor& c) {
  return {std::uint8_t(c.red()), std::uint8_t(c.green()), std::uint8_t(c.blue()), std::uint8_t(c.alpha())};
}
inline Point fromQt(QPoint p) { return {p.x(), p.y()}; }
inline Size fromQt(QSize s) { return {s.width(), s.height()}; }
inline Rect fromQt(const QRect& r) { return {r.x(), r.y(), r.x() + r.width(), r.y() + r.height()}; }
inline std::string fromQt(const QString& text) { return text.toStdString(); }

// The toolkit paints into the picture's own pixels, which must outlive the result.
QImage viewOf(Image& picture);
QImage viewOf(const Image& picture);
Image fromQt(const QImage& picture);

QFont qtFont(const Font& font);

}  // namespace fv
