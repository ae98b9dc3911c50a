#include "exchange/clipboard/clipboard_pictures.h"

#include <algorithm>
#include <utility>

#include "drawing/pictures/picture_cache.h"
#include "exchange/clipboard/object_blocks.h"
#include "exchange/pictures/picture_import.h"
#include "exchange/pictures/shown_objects.h"
#include "model/objects/object_geometry.h"
#include "model/objects/object_queries.h"
#include "model/picture_entries.h"
#include "platform/graphics/drawing_list.h"
#include "platform/graphics/image_surface.h"
#include "platform/graphics/imaging.h"
#include "platform/graphics/metafiles/metafile_player.h"
#include "platform/graphics/metafiles/metafile_recorder.h"
#include "shared/inches.h"

namespace fv {

// ---- For other programs

static void addMetafiles(const ShownObjects& shown, DataObject& data) {
  const auto drawing = std::make_shared<const DrawingList>(shown.drawingForLater(MetafileResolution));
  const auto metafile = [drawing](MetafileKind kind) {
    MetafileRecorder recorder(kind, drawing->facts().size, MetafileResolution);
    drawing->drawOn(recorder);
    return writeMetafile(recorder.finish());
  };
  data.add(formats::EnhancedMetafile, [=] { return metafile(MetafileKind::Enhanced); });
  data.add(formats::Metafile, [=] { return metafile(MetafileKind::Placeable); });
}

static std::vector<std::uint8_t> pngOf(const Image& picture, double dotsPerInchX, double dotsPerInchY) {
  return writePicture(picture, {.format = PictureFormat::Png,
                                .bitsPerPixel = 32,
                                .palette = {},
                                .dotsPerInchX = dotsPerInchX,
                                .dotsPerInchY = dotsPerInchY,
                                .quick = true});
}

static void addBitmap(const ShownObjects& shown, DataObject& data) {
  static constexpr int FineResolution = 150, LeastResolution = 10, MostPixels = 3000;
  const int longest = std::max({shown.area.width(), shown.area.height(), 1});
  const int dotsPerInch = std::clamp(MostPixels * TwipsPerInch / longest, LeastResolution, FineResolution);
  data.add(formats::Png, [=, drawing = shown.drawingForLater(dotsPerInch)]() -> std::vector<std::uint8_t> {
    const Size size = drawing.facts().size;
    Image image = Image::create(size.width, size.height, 32);
    if (image.isNull()) return {};
    drawing.drawOn(*makeImageSurface(image, {.dotsPerInch = double(dotsPerInch), .touched = {}}));
    return pngOf(image, dotsPerInch, dotsPerInch);
  });
}

// ---- One picture

// A bitmap leaves with all its pixels, at the size that it has on the page, and a drawing in its own colors as it came.
static bool addWholePicture(PageObject& picture, const std::shared_ptr<const PictureSource>& source, DataObject& data) {
  if (!source->metafile) {
    const KeptPicture kept(pictureFileOf(picture, DrawTarget::Paper));
    data.add(formats::Png, [kept, place = objectRects(picture).full]() -> std::vector<std::uint8_t> {
      const auto whole = kept.read(Image::MaxImagePixels);
      if (!whole) return {};
      const Image& bitmap = whole->bitmap;
      return pngOf(bitmap, bitmap.width() * double(TwipsPerInch) / std::max(1, place.width()),
                   bitmap.height() * double(TwipsPerInch) / std::max(1, place.height()));
    });
    return true;
  }
  const PictureEntry* entry = pictureEntryOf(&picture);
  if (pictureColor(&picture) != OwnColors || pictureTint(&picture) != 100 || !entry->colorMap.empty()) return false;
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
  bool isWhole = false;
  if (isPicture && last.as<PictureData>()) {
    const auto source = pictureSource(last, DrawTarget::Screen);
    if (!source) return false;
    isWhole = addWholePicture(last, source, data);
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
