/*
 * Turns compiled-in SVG drawings into pictures, colored for the current theme and kept for later
 * calls. iconImage() picks the source for the wanted side, replaces the colors in its text and
 * renders it at the screen's scale. Both lookups are binary searches and rely on the order of the
 * generated tables.
 */
#include "platform/desktop/look/icons.h"

#include <QPainter>
#include <QSvgRenderer>
#include <algorithm>
#include <cmath>
#include <map>
#include <tuple>

#include "platform/desktop/look/icon_sources.h"
#include "platform/desktop/look/theme.h"
#include "platform/graphics/pixels/qt_values.h"

namespace fv {
namespace {

constexpr int IconBox = 24;   // what the drawings are made for
constexpr int SmallBox = 20;  // up to here the small drawings serve

const IconSource* findSource(std::string_view name, int side) {
  const auto [first, last] = std::ranges::equal_range(iconSources, name, {}, &IconSource::name);
  if (first == last) return nullptr;
  // Entries of one name are ordered by size: a side of 20 takes the smallest, 21 the largest.
  return side <= SmallBox ? &*first : &*(last - 1);
}

QByteArray colored(std::string_view svg, Color color) {
  const Theme& now = theme();
  const QByteArray ink = toQt(color).name().toLatin1();
  const QByteArray accent = color == now[Role::Text] ? toQt(now[Role::Accent]).name().toLatin1() : ink;
  QByteArray drawing(svg.data(), qsizetype(svg.size()));
  drawing.replace("currentColor", ink).replace("#232629", ink).replace("#da4453", ink).replace("#3daee9", accent);
  // In any color but that of normal text the accent and this green give way to the ink, so a
  // disabled icon has no bright spots left.
  if (color != now[Role::Text]) drawing.replace("#2ecc71", ink);
  return drawing;
}

}  // namespace

std::string_view iconOfItem(int barItem) {
  const auto found = std::ranges::lower_bound(itemIcons, barItem, {}, &ItemIcon::item);
  return found != itemIcons.end() && found->item == barItem ? found->icon : std::string_view();
}

const Image& iconImage(std::string_view name, int side, Color color, double scale) {
  // Nodes of a map stay where they are, so references handed out earlier survive later insertions.
  // The accent is part of the key because a drawing may contain it.
  static std::map<std::tuple<const IconSource*, int, std::uint32_t, std::uint32_t>, Image> made;
  static const Image none;
  const IconSource* source = findSource(name, side);
  const int pixels = int(std::lround(side * scale));
  if (!source || pixels < 1) return none;

  Image& picture = made[{source, pixels, color.value(), theme()[Role::Accent].value()}];
  if (!picture.isNull()) return picture;
  picture = Image(pixels, pixels, 32);
  // A drawing of 16 for side 20 at scale 1.5 gets 24 of 30 pixels and starts at 3; one of 24 for
  // side 36 at scale 1 grows to 36.
  const double size = source->size * scale * std::max(1., double(side) / IconBox);
  const double start = std::round((pixels - size) / 2);
  QImage view = viewOf(picture);
  QPainter painter(&view);
  painter.setRenderHint(QPainter::Antialiasing);
  QSvgRenderer(colored(source->svg, color)).render(&painter, QRectF(start, start, size, size));
  return picture;
}

}  // namespace fv
