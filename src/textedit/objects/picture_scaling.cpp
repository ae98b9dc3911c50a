#include "textedit/objects/picture_scaling.h"

#include <algorithm>

#include "drawing/picture_hooks.h"
#include "drawing/pictures/picture_cache.h"
#include "model/doors.h"
#include "model/objects/object_geometry.h"
#include "model/picture_entries.h"

namespace fv {

std::optional<Size> naturalSize(const PageObject& picture) {
  if (picture.as<OleData>()) {
    const auto shown = drawingHooks().embeddedPicture(const_cast<PageObject&>(picture));
    return shown ? std::optional(naturalSize(*shown)) : std::nullopt;
  }
  const PictureEntry* entry = picture.as<PictureData>() ? pictureEntryOf(&picture) : nullptr;
  if (!entry) return std::nullopt;
  if (entry->naturalWidth > 0 && entry->naturalHeight > 0) return Size{entry->naturalWidth, entry->naturalHeight};
  static constexpr int ScreenResolution = 96;
  if (entry->width <= 0 || entry->height <= 0) return std::nullopt;
  return SizePictureFromPixels(entry->width, entry->height, ScreenResolution);
}

std::optional<Size> scaleOfPicture(const PageObject& picture) {
  const std::optional<Size> natural = naturalSize(picture);
  if (!natural) return std::nullopt;
  const Rect full = objectRects(picture).full;
  const auto percent = [](std::int64_t length, std::int64_t whole) {
    return int((length * 200 + whole) / (whole * 2));
  };
  return Size{percent(full.width(), natural->width), percent(full.height(), natural->height)};
}

bool scalePicture(PageObject& picture, Size percentages) {
  const std::optional<Size> natural = naturalSize(picture);
  const ObjectRects now = objectRects(picture);
  if (!natural || now.full.width() <= 0 || now.full.height() <= 0) return false;
  const auto scaled = [](std::int64_t length, std::int64_t percent) { return (length * percent * 2 + 100) / 200; };
  const std::int64_t width = scaled(natural->width, percentages.width);
  const std::int64_t height = scaled(natural->height, percentages.height);
  const std::int64_t most = 2 * PasteboardLimit;
  if (width < 1 || height < 1 || width > most || height > most) return false;

  const Point corner{now.visible.left, now.visible.top};
  const auto mapped = [&](const Rect& rect) {
    const auto across = [&](int x) { return int(corner.x + (std::int64_t(x) - corner.x) * width / now.full.width()); };
    const auto down = [&](int y) { return int(corner.y + (std::int64_t(y) - corner.y) * height / now.full.height()); };
    return Rect{across(rect.left), down(rect.top), across(rect.right), down(rect.bottom)};
  };
  const ObjectRects next{mapped(now.full), mapped(now.visible)};
  if (next.visible.right > PasteboardLimit || next.visible.bottom > PasteboardLimit || next.visible.empty())
    return false;
  setObjectRects(picture, next);
  return true;
}

static std::int16_t* borderOf(PageObject& object) {
  if (PictureData* picture = object.as<PictureData>()) return &picture->style.borderPercent;
  OleData* ole = object.as<OleData>();
  return ole ? &ole->style.borderPercent : nullptr;
}

bool hasPictureBorder(const PageObject& object) { return borderOf(const_cast<PageObject&>(object)); }

int pictureBorder(const PageObject& object) {
  const std::int16_t* border = borderOf(const_cast<PageObject&>(object));
  return border ? *border : 0;
}

void SetPictureBorder(PageObject& object, int percent) {
  std::int16_t* border = borderOf(object);
  if (!border || *border == percent) return;
  *border = std::int16_t(std::clamp(percent, 0, WidestBorder));
  updateAfterChange(object);
}

}  // namespace fv
