/*
 * Decides whether a profile visibly changes colors, and converts pictures to sRGB where it does.
 * Both go through one transform, which leaves colors alone when the profile cannot be read.
 */
#include "platform/graphics/formats/color_profiles.h"

#include <QColorSpace>
#include <QColorTransform>

#include "platform/graphics/pixels/qt_values.h"

namespace fv {

static QColorTransform toStandard(Bytes profile) {
  const QByteArray bytes(reinterpret_cast<const char*>(profile.data()), qsizetype(profile.size()));
  const QColorSpace space = QColorSpace::fromIccProfile(bytes);
  return space.isValid() ? space.transformationToColorSpace(QColorSpace::SRgb) : QColorTransform();
}

bool isStandardProfile(Bytes profile) {
  if (profile.empty()) return true;
  constexpr int Unseen = 2;
  const QColorTransform transform = toStandard(profile);
  // Seven samples stand for all colors: black, white, two grays and three tints. A channel may
  // move by 2, so 0x80 shown as 0x82 passes and 0x83 does not.
  for (const QRgb color : {0xFF000000, 0xFFFFFFFF, 0xFF808080, 0xFF303030, 0xFFC83C3C, 0xFF3CC83C, 0xFF3C3CC8}) {
    const QRgb shown = transform.map(color);
    const auto differs = [&](int (*channel)(QRgb)) { return std::abs(channel(color) - channel(shown)) > Unseen; };
    if (differs(qRed) || differs(qGreen) || differs(qBlue)) return false;
  }
  return true;
}

void toStandardColors(Image& picture, Bytes profile) {
  const QColorTransform transform = toStandard(profile);
  QImage view = viewOf(picture);
  view.applyColorTransform(transform);
}

}  // namespace fv
