#include "platform/graphics/pixels/qt_values.h"

#include <cmath>

namespace fv {
namespace {

QImage::Format formatOf(const Image& picture) {
  return picture.bits() == 1 ? QImage::Format_Mono : QImage::Format_ARGB32_Premultiplied;
}

}  // namespace

QImage viewOf(Image& picture) {
  if (picture.isNull()) return {};
  return QImage(picture.row(0), picture.width(), picture.height(), picture.stride(), formatOf(picture));
}

QImage viewOf(const Image& picture) {
  if (picture.isNull()) return {};
  return QImage(picture.row(0), picture.width(), picture.height(), picture.stride(), formatOf(picture));
}

Image fromQt(const QImage& picture) {
  Image result = Image::create(picture.width(), picture.height(), 32);
  if (result.isNull()) return result;
  const QImage source = picture.convertToFormat(QImage::Format_ARGB32_Premultiplied);
  for (int y = 0; y < result.height(); ++y)
    std::copy_n(source.constScanLine(y), std::size_t(result.width()) * 4, result.row(y));
  return result;
}

QFont qtFont(const Font& font) {
  QFont result(toQt(font.family));
  result.setPixelSize(std::max(1, int(std::lround(font.size))));
  result.setWeight(QFont::Weight(font.weight));
  result.setItalic(font.italic);
  if (font.widthScale != 1) result.setStretch(int(std::lround(font.widthScale * 100)));
  return result;
}

}  // namespace fv
