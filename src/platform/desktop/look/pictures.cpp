/*
 * Renders the larger drawings, those with size 0 in the icon table, with the light theme's accent
 * replaced by the current one. Size and picture both start from the same lookup, and an unknown
 * name gives an empty result.
 */
#include "platform/desktop/look/pictures.h"

#include <QPainter>
#include <QSvgRenderer>
#include <algorithm>

#include "platform/desktop/look/icon_sources.h"
#include "platform/desktop/look/qt_theme.h"
#include "platform/graphics/pixels/qt_values.h"

namespace fv {

namespace {

const IconSource* findPicture(std::string_view name) {
  const auto found = std::ranges::lower_bound(iconSources, name, {}, &IconSource::name);
  // Size 0 sorts before other sizes of the same name, so the first match is the one to test.
  return found != iconSources.end() && found->name == name && found->size == 0 ? &*found : nullptr;
}

// Drawn for the light interface; what is tinted stands on paper and stays as it is.
QByteArray inColorsOfNow(std::string_view svg) {
  // The replacement compares text exactly: a drawing must write the accent in upper-case hex to be
  // recolored.
  QByteArray drawing(svg.data(), qsizetype(svg.size()));
  return drawing.replace(toQt(lightTheme()[Role::Accent]).name().toUpper().toLatin1(),
                         qtColor(Role::Accent).name().toLatin1());
}

}  // namespace

Size pictureSize(std::string_view name) {
  const IconSource* source = findPicture(name);
  return source ? fromQt(QSvgRenderer(inColorsOfNow(source->svg)).defaultSize()) : Size{};
}

Image pictureImage(std::string_view name, double scale) {
  const IconSource* source = findPicture(name);
  if (!source) return {};
  QSvgRenderer drawing(inColorsOfNow(source->svg));
  // Multiplying a QSize rounds both sides: 321 x 200 at 1.5 becomes 482 x 300.
  const QSize size = drawing.defaultSize() * scale;
  Image picture = Image::create(size.width(), size.height(), 32);
  if (picture.isNull()) return picture;
  QImage view = viewOf(picture);
  QPainter painter(&view);
  painter.setRenderHint(QPainter::Antialiasing);
  drawing.render(&painter);
  return picture;
}

}  // namespace fv
