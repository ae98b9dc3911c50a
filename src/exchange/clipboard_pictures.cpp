#include "exchange/clipboard_pictures.h"

#include <algorithm>
#include <utility>

#include "drawing/picture_cache.h"
#include "exchange/object_blocks.h"
#include "exchange/picture_import.h"
#include "exchange/shown_objects.h"
#include "model/doors.h"
#include "model/object_geometry.h"
#include "model/object_queries.h"
#include "model/picture_entries.h"
#include "platform/graphics/drawing_list.h"
#include "platform/graphics/image_surface.h"
#include "platform/graphics/imaging.h"
#include "platform/graphics/metafile_player.h"

namespace fv {

// ---- For other programs

static void addMetafiles(const ShownObjects& shown, DataObject& data) {
  const auto metafile = shown.metafileLater();
  data.add(formats::EnhancedMetafile, [=] { return writeMetafile(metafile(MetafileKind::Enhanced)); });
  data.add(formats::Metafile, [=] { return writeMetafile(metafile(MetafileKind::Placeable)); });
}

static int resolutionFor(const ShownObjects& shown) {
  static constexpr int FineResolution = 150, LeastResolution = 10, MostPixels = 3000, Inch = 1440;
  const int longest = std::max({shown.area.width(), shown.area.height(), 1});
  return std::clamp(MostPixels * Inch / longest, LeastResolution, FineResolution);
}

static std::vector<std::uint8_t> paintPng(Size size, int dotsPerInch, const std::function<void(Surface&)>& draw) {
  Image image = Image::create(size.width, size.height, 32);
  if (image.isNull()) return {};
  draw(*makeImageSurface(image, {.dotsPerInch = double(dotsPerInch), .touched = {}}));
  return writePicture(image, {.format = PictureFormat::Png,
                              .bitsPerPixel = 32,
                              .palette = {},
                              .dotsPerInchX = double(dotsPerInch),
                              .dotsPerInchY = double(dotsPerInch)});
}

static void addBitmap(const ShownObjects& shown, DataObject& data) {
  const int dotsPerInch = resolutionFor(shown);
  const Size size = shown.size(dotsPerInch);
  DrawingList drawing({.size = size,
                       .paper = {0, 0, size.width, size.height},
                       .dotsPerInchX = double(dotsPerInch),
                       .dotsPerInchY = double(dotsPerInch)});
  shown.draw(drawing, dotsPerInch);
  data.add(formats::Png, [=, drawing = std::move(drawing)] {
    return paintPng(size, dotsPerInch, [&](Surface& surface) { drawing.drawOn(surface); });
  });
}

// ---- Many photographs, which would fill the memory for programs that may never ask

static bool areTooManyToKeep(const ShownObjects& shown) {
  static constexpr std::int64_t MostPixels = 50'000'000;
  std::int64_t pixels = 0;
  for (const PageObject* object : shown.objects) {
    const PictureEntry* entry = pictureEntryOf(object);
    if (entry && entry->isBitmap()) pixels += std::int64_t(entry->width) * entry->height;
  }
  return pixels > MostPixels;
}

// As long as the page still shows them where they were.
static void addBitmapOfPage(const ShownObjects& shown, DataObject& data) {
  std::vector<std::pair<ObjectId, Rect>> places;
  for (const PageObject* object : shown.objects) places.emplace_back(object->id, object->bounds);
  data.add(formats::Png, [places, publication = openPublication()]() -> std::vector<std::uint8_t> {
    std::vector<PageObject*> objects;
    for (const auto& [id, place] : places) {
      PageObject* object = publication == openPublication() ? FindPageObject(id) : nullptr;
      if (!object || !(object->bounds == place)) return {};
      objects.push_back(object);
    }
    const ShownObjects now(objects);
    const int dotsPerInch = resolutionFor(now);
    return paintPng(now.size(dotsPerInch), dotsPerInch,
                    [&](Surface& surface) { now.draw(surface, dotsPerInch, PictureDetail::Display); });
  });
}

// ---- One picture

// A bitmap leaves with all its pixels, at the size that it has on the page, and a drawing in its own colors as it came.
static bool addWholePicture(PageObject& picture, DataObject& data) {
  const auto source = pictureSource(picture, DrawTarget::Paper);
  const PictureEntry* entry = pictureEntryOf(&picture);
  if (!source || !entry) return false;
  if (!source->metafile) {
    static constexpr double Inch = 1440;
    const Rect place = objectRects(picture).full;
    data.add(formats::Png, [source, dotsX = source->bitmap.width() * Inch / std::max(1, place.width()),
                            dotsY = source->bitmap.height() * Inch / std::max(1, place.height())] {
      return writePicture(source->bitmap, {.format = PictureFormat::Png,
                                           .bitsPerPixel = 32,
                                           .palette = {},
                                           .dotsPerInchX = dotsX,
                                           .dotsPerInchY = dotsY,
                                           .quick = true});
    });
    return true;
  }
  if (GetBoxLineAttr(&picture) != OwnColors || GetBoxFillAttr(&picture) != 100 || !entry->colorMap.empty())
    return false;
  const bool enhanced = source->metafile->kind == MetafileKind::Enhanced;
  data.add(formats::EnhancedMetafile,
           [=] { return writeMetafile(enhanced ? *source->metafile : enhancedMetafile(*source->metafile)); });
  data.add(formats::Metafile,
           [=] { return writeMetafile(enhanced ? windowsMetafile(*source->metafile) : *source->metafile); });
  return true;
}

bool addPicturesOf(const PasteBuffer& copied, bool asMetafiles, DataObject& data) {
  const ShownObjects shown(originalsOf(copied));
  if (shown.objects.empty()) return true;
  PageObject& last = *shown.objects.back();
  const ObjectFormat format = formatOf(copied);
  const bool isPicture = format == ObjectFormat::Picture || format == ObjectFormat::Marquee;
  if (last.as<PictureData>() && isPicture && !pictureSource(last, DrawTarget::Paper)) return false;
  const bool isWhole = isPicture && addWholePicture(last, data);
  if (!isPicture && areTooManyToKeep(shown)) {
    addBitmapOfPage(shown, data);
    return true;
  }
  if (!isWhole && (isPicture || asMetafiles)) addMetafiles(shown, data);
  // Few programs know drawings.
  if (!data.has(formats::Png)) addBitmap(shown, data);
  return true;
}

// ---- From other programs

bool placePicture(const DataObject& data, std::string_view format, std::optional<Point> corner) {
  const ImportedPicture imported = ImportClipboardPicture(data.read(format));
  if (imported.entry >= 0) placeImported(imported.entry, corner);
  return imported.entry >= 0;
}

}  // namespace fv
