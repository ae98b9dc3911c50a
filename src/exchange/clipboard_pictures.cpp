#include "exchange/clipboard_pictures.h"

#include <algorithm>
#include <utility>

#include "docfile/picture_streams.h"
#include "drawing/page_objects.h"
#include "frame/placement.h"
#include "model/edit_state.h"
#include "model/object_geometry.h"
#include "model/object_queries.h"
#include "model/publication.h"
#include "platform/files.h"
#include "platform/image_surface.h"
#include "platform/imaging.h"
#include "shared/file_io.h"
#include "shared/system_services.h"
#include "textedit/object_creation.h"

namespace fv {

// ---- For other programs

void addPictureOf(const PasteBuffer& copied, DataObject& data) {
  static constexpr int FineResolution = 150, LeastResolution = 10, MostPixels = 3000, Inch = 1440;
  std::vector<PageObject*> objects;
  Rect area = EmptyUnion;
  for (const OwnedObject& copy : copied.objects) {
    PageObject* object = FindPageObject(copy->id);  // texts without room are on no page
    if (!object) continue;
    objects.push_back(object);
    if (!IsPageTextFrame(object)) area = UnionRects(area, GetObjectOuterRect(object, true));
  }
  if (objects.empty()) return;
  const int longest = std::max({area.width(), area.height(), 1});
  const int dotsPerInch = std::clamp(MostPixels * Inch / longest, LeastResolution, FineResolution);
  ViewMapping mapping;
  mapping.setDotsPerInch(dotsPerInch, dotsPerInch);
  mapping.origin = {area.left, area.top};
  Image image = Image::create(mapping.lengthX(area.width()) + 1, mapping.lengthY(area.height()) + 1, 32);
  if (image.isNull()) return;
  {
    const std::unique_ptr<Surface> surface =
        makeImageSurface(image, {.dotsPerInch = double(dotsPerInch), .touched = {}});
    const DrawContext context{*surface, mapping, DrawTarget::PictureFile, {.full = true, .allVisible = true}};
    for (PageObject* object : objects) DrawPageObject(context, *object);
  }
  data.add(formats::Png, [image = std::move(image), dotsPerInch] {
    return writePicture(image, {.format = PictureFormat::Png,
                                .bitsPerPixel = 32,
                                .palette = {},
                                .dotsPerInchX = double(dotsPerInch),
                                .dotsPerInchY = double(dotsPerInch)});
  });
}

// ---- From other programs

static std::string_view pictureFormat(const DataObject& data) {
  for (const std::string_view format : {formats::Png, formats::Bitmap}) {
    if (data.has(format)) return format;
  }
  return {};
}

bool hasPicture(const DataObject& data) { return !pictureFormat(data).empty(); }

bool placePicture(const DataObject& data) {
  static constexpr int ScreenResolution = 96;
  const std::optional<Picture> read = readPicture(data.read(pictureFormat(data)));
  if (!read || read->frames.empty() || !openPublication()) return false;
  const PictureInfo& info = read->info;
  const int bits = info.bitsPerPixel == 32 ? 32 : 24;
  PictureEntry entry;
  entry.pictureType = PictureTypeCode::ClipboardBitmap;
  entry.formatName = "bmp";
  entry.width = std::int16_t(std::min(info.size.width, 32767));
  entry.height = std::int16_t(std::min(info.size.height, 32767));
  const std::vector<std::uint8_t> file = writePicture(read->frames.front().image, {.format = PictureFormat::Bmp,
                                                                                   .bitsPerPixel = bits,
                                                                                   .palette = {},
                                                                                   .dotsPerInchX = info.dotsPerInchX,
                                                                                   .dotsPerInchY = info.dotsPerInchY});
  if (file.empty() || addEmbeddedFile(*openPublication(), entry, file) != FileError::None) return false;

  const int dotsPerInch = info.dotsPerInchX >= 1 ? int(info.dotsPerInchX + 0.5) : ScreenResolution;
  const Size size = SizePictureFromPixels(false, info.size.width, info.size.height, dotsPerInch);
  entry.naturalWidth = size.width;
  entry.naturalHeight = size.height;
  OwnedObject picture = newObject(ObjectKindCode::Picture);
  picture->as<PictureData>()->geometry.pictureEntry = std::int16_t(AddPictureEntry(&entry));
  const Rect place{0, 0, size.width, size.height};
  setObjectRects(*picture, {place, place});
  placeWaitingObject(std::move(picture));
  return true;
}

// ---- Data in the publication

std::string embeddedPictureFile(const PageObject& picture) {
  PictureEntry* entry = pictureEntryOf(&picture);
  if (!entry || !openPublication()) return {};
  if (!entry->baseFile.empty() && FileExists(entry->baseFile)) return entry->baseFile;
  const std::vector<std::uint8_t> bytes = readEmbeddedFile(*openPublication(), *entry);
  if (bytes.empty()) return {};
  const TempFile file = MakeTempFileName();
  if (file.path.empty() || replaceWholeFile(file.path, bytes) != FileError::None) return {};
  return entry->baseFile = file.path;
}

}  // namespace fv
