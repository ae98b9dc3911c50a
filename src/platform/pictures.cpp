#include "platform/pictures.h"

#include <QPainter>
#include <QSvgRenderer>
#include <algorithm>

#include "platform/icon_sources.h"
#include "platform/qt_values.h"

namespace fv {

namespace {

const IconSource* findPicture(std::string_view name) {
  const auto found = std::ranges::lower_bound(iconSources, name, {}, &IconSource::name);
  return found != iconSources.end() && found->name == name && found->size == 0 ? &*found : nullptr;
}

// Drawn in the colors of the light interface.
QByteArray inColorsOfNow(std::string_view svg) {
  QByteArray drawing(svg.data(), qsizetype(svg.size()));
  const Theme drawn = lightTheme();
  for (const Role role : {Role::Accent, Role::TintStrong})
    drawing.replace(toQt(drawn[role]).name().toUpper().toLatin1(), qtColor(role).name().toLatin1());
  return drawing;
}

}  // namespace

bool hasPicture(std::string_view name) { return findPicture(name) != nullptr; }

Size pictureSize(std::string_view name) {
  const IconSource* source = findPicture(name);
  return source ? fromQt(QSvgRenderer(inColorsOfNow(source->svg)).defaultSize()) : Size{};
}

Image pictureImage(std::string_view name, double scale) {
  const IconSource* source = findPicture(name);
  if (!source) return {};
  QSvgRenderer drawing(inColorsOfNow(source->svg));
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
