#include "dialogs/wizards/tone_variants.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <cmath>

#include "drawing/printing/printer_device.h"
#include "exchange/files/file_preview.h"
#include "model/objects/object_geometry.h"
#include "platform/graphics/image_surface.h"
#include "platform/graphics/paper/paper_surface.h"

namespace fv {

// ---- Their names

static constexpr int CoarseBrightness[] = {0, 12, 24, 36, -12, -24}, CoarseContrast[] = {0, 16, 32, -16};
static constexpr int FineBrightness[] = {0, 2, 4, 6, -2, -4}, FineContrast[] = {0, 4, 8, -4};

Tone toneOf(const ToneName& name) {
  static constexpr int Columns = std::size(CoarseBrightness);
  return {CoarseBrightness[name.coarse % Columns] + FineBrightness[name.fine % Columns],
          CoarseContrast[name.coarse / Columns] + FineContrast[name.fine / Columns]};
}

std::string textOf(const ToneName& name) { return std::to_string(name.coarse) + char('A' + name.fine); }

std::optional<ToneName> toneNamed(std::string_view text) {
  ToneName name;
  const char* end = text.data() + text.size();
  const auto [letter, fault] = std::from_chars(text.data(), end, name.coarse);
  if (fault != std::errc() || end - letter != 1 || text.size() > 3) return std::nullopt;
  name.fine = std::toupper(static_cast<unsigned char>(*letter)) - 'A';
  const auto isStep = [](int step) { return step >= 0 && step < ToneName::Steps; };
  return isStep(name.coarse) && isStep(name.fine) ? std::optional(name) : std::nullopt;
}

std::optional<ToneName> nameOfTone(const Tone& tone) {
  for (int step = 0; step < ToneName::Steps * ToneName::Steps; ++step) {
    const ToneName name{step / ToneName::Steps, step % ToneName::Steps};
    if (toneOf(name) == tone) return name;
  }
  return std::nullopt;
}

// ---- The photograph

PhotoPart::PhotoPart(PageObject& picture)
    : file_(pictureFileOf(picture, DrawTarget::Screen)), inGray_(!heldPrinter().color) {
  const auto [full, shown] = objectRects(picture);
  const PictureStyle& style = picture.as<PictureData>()->style;
  mirrored_ = style.flipHorizontal != 0;
  upsideDown_ = style.flipVertical != 0;
  if (full.width() <= 0 || full.height() <= 0 || shown.width() <= 0 || shown.height() <= 0) return;
  proportion_ = double(full.width()) / full.height();
  const auto within = [](int place, int from, int length) { return std::clamp(double(place - from) / length, 0., 1.); };
  *this = part({within(shown.left, full.left, full.width()), within(shown.top, full.top, full.height()),
                within(shown.right, full.left, full.width()), within(shown.bottom, full.top, full.height())});
}

PhotoPart PhotoPart::part(const RectF& area) const {
  PhotoPart part = *this;
  part.area_ = {area_.left + area.left * area_.width(), area_.top + area.top * area_.height(),
                area_.left + area.right * area_.width(), area_.top + area.bottom * area_.height()};
  if (area.width() > 0 && area.height() > 0) part.proportion_ *= area.width() / area.height();
  return part;
}

Image PhotoPart::image(Size size) const {
  const double shown = std::max(area_.width() * area_.height(), 1e-6);
  return drawn(size, std::int64_t(std::min(size.width * (size.height / shown), 1e12)));
}

Image PhotoPart::quickImage(Size size) const { return drawn(size, std::int64_t(size.width) * size.height); }

Image PhotoPart::drawn(Size size, std::int64_t pixelsOfWhole) const {
  static constexpr int Thousandths = 1000;
  const auto source = readPictureSource(file_, PictureDetail::Display, std::max<std::int64_t>(pixelsOfWhole, 1));
  if (!source || source->bitmap.isNull()) return {};
  const Image& bitmap = source->bitmap;
  const Rect place =
      FitRectToAspect({0, 0, size.width, size.height}, std::max(int(proportion_ * Thousandths), 1), Thousandths);
  Image image = Image::create(std::max(place.width(), 1), std::max(place.height(), 1), 32);
  if (image.isNull()) return {};
  image.fill(White);

  // As it lies in the file, which may be the mirror image of what the page shows.
  RectF area = area_;
  if (mirrored_) area = {1 - area.right, area.top, 1 - area.left, area.bottom};
  if (upsideDown_) area = {area.left, 1 - area.bottom, area.right, 1 - area.top};
  const auto pixels = [](double from, double to, int length) {
    const int first = std::clamp(int(from * length), 0, length - 1);
    return std::pair(first, std::clamp(int(std::ceil(to * length)), first + 1, length));
  };
  const auto [left, right] = pixels(area.left, area.right, bitmap.width());
  const auto [top, bottom] = pixels(area.top, area.bottom, bitmap.height());
  RectF target(0, 0, image.width(), image.height());
  if (mirrored_) std::swap(target.left, target.right);
  if (upsideDown_) std::swap(target.top, target.bottom);
  makeImageSurface(image)->image(target, bitmap, {left, top, right, bottom});
  for (int y = 0; inGray_ && y < image.height(); ++y) {
    for (int x = 0; x < image.width(); ++x) image.setColor(x, y, grayOf(image.color(x, y)));
  }
  return image;
}

}  // namespace fv
