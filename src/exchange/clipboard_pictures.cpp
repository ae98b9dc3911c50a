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
#include "platform/files/files.h"
#include "platform/graphics/drawing_list.h"
#include "platform/graphics/image_surface.h"
#include "platform/graphics/imaging.h"
#include "platform/graphics/metafile_recorder.h"
#include "shared/file_io.h"
#include "shared/system_services.h"
#include "textedit/object_creation.h"

namespace fv {

// ---- For other programs

namespace {

struct ShownObjects {
  std::vector<PageObject*> objects;
  Rect area = EmptyUnion;

  explicit ShownObjects(const PasteBuffer& copied) {
    for (const OwnedObject& copy : copied.objects) {
      PageObject* object = FindPageObject(copy->id);  // texts without room are on no page
      if (!object) continue;
      objects.push_back(object);
      if (!IsPageTextFrame(object)) area = UnionRects(area, GetObjectOuterRect(object, true));
    }
  }

  ViewMapping mapping(int dotsPerInch) const {
    ViewMapping mapping;
    mapping.setDotsPerInch(dotsPerInch, dotsPerInch);
    mapping.origin = {area.left, area.top};
    return mapping;
  }
  Size size(int dotsPerInch) const {
    const ViewMapping scale = mapping(dotsPerInch);
    return {scale.lengthX(area.width()) + 1, scale.lengthY(area.height()) + 1};
  }
  void draw(Surface& surface, int dotsPerInch) const {
    const DrawContext context{
        surface, mapping(dotsPerInch), DrawTarget::PictureFile, {.full = true, .allVisible = true}};
    for (PageObject* object : objects) DrawPageObject(context, *object);
  }
};

}  // namespace

static void addMetafile(const ShownObjects& shown, std::string_view format, MetafileKind kind, DataObject& data) {
  static constexpr int DotsPerInch = 600;
  MetafileRecorder recorder(kind, shown.size(DotsPerInch), DotsPerInch);
  shown.draw(recorder, DotsPerInch);
  data.add(format, [metafile = recorder.finish()] { return writeMetafile(metafile); });
}

static std::vector<std::uint8_t> paintPng(const DrawingList& drawing) {
  const DeviceFacts facts = drawing.facts();
  Image image = Image::create(facts.size.width, facts.size.height, 32);
  if (image.isNull()) return {};
  drawing.drawOn(*makeImageSurface(image, {.dotsPerInch = facts.dotsPerInchX, .touched = {}}));
  return writePicture(image, {.format = PictureFormat::Png,
                              .bitsPerPixel = 32,
                              .palette = {},
                              .dotsPerInchX = facts.dotsPerInchX,
                              .dotsPerInchY = facts.dotsPerInchY});
}

static void addBitmap(const ShownObjects& shown, DataObject& data) {
  static constexpr int FineResolution = 150, LeastResolution = 10, MostPixels = 3000, Inch = 1440;
  const int longest = std::max({shown.area.width(), shown.area.height(), 1});
  const int dotsPerInch = std::clamp(MostPixels * Inch / longest, LeastResolution, FineResolution);
  const Size size = shown.size(dotsPerInch);
  DrawingList drawing({.size = size,
                       .paper = {0, 0, size.width, size.height},
                       .dotsPerInchX = double(dotsPerInch),
                       .dotsPerInchY = double(dotsPerInch)});
  shown.draw(drawing, dotsPerInch);
  data.add(formats::Png, [drawing = std::move(drawing)] { return paintPng(drawing); });
}

void addPicturesOf(const PasteBuffer& copied, bool asMetafiles, DataObject& data) {
  const ShownObjects shown(copied);
  if (shown.objects.empty()) return;
  if (asMetafiles) {
    addMetafile(shown, formats::EnhancedMetafile, MetafileKind::Enhanced, data);
    addMetafile(shown, formats::Metafile, MetafileKind::Placeable, data);
  }
  addBitmap(shown, data);
}

// ---- From other programs

namespace {
struct ReadPicture {
  PictureTypeCode type{};
  std::string_view formatName;
  std::vector<std::uint8_t> file;
  Size pixels;  // none of a metafile
  Size size;
};
}  // namespace

static std::optional<ReadPicture> readAsMetafile(Bytes bytes) {
  static constexpr int Inch = 1440, HundredthsOfMillimetre = 2540;
  const std::optional<Metafile> metafile = readMetafile(bytes);
  if (!metafile) return std::nullopt;
  const Size size = metafile->physicalSize();
  const auto twips = [](int length) {
    return length > 0 ? ClampCoord(std::int64_t(length) * Inch / HundredthsOfMillimetre) : Inch;
  };
  return ReadPicture{.type = PictureTypeCode::ClipboardMetafile,
                     .formatName = "emf",
                     .file = {bytes.begin(), bytes.end()},
                     .size = SizePictureFromPixels(false, twips(size.width), twips(size.height), Inch)};
}

static std::optional<ReadPicture> readAsBitmap(Bytes bytes) {
  static constexpr int ScreenResolution = 96;
  const std::optional<Picture> picture = readPicture(bytes);
  if (!picture || picture->frames.empty()) return std::nullopt;
  const PictureInfo& info = picture->info;
  const int dotsPerInch = info.dotsPerInchX >= 1 ? int(info.dotsPerInchX + 0.5) : ScreenResolution;
  return ReadPicture{
      .type = PictureTypeCode::ClipboardBitmap,
      .formatName = "bmp",
      .file = writePicture(picture->frames.front().image, {.format = PictureFormat::Bmp,
                                                           .bitsPerPixel = info.bitsPerPixel == 32 ? 32 : 24,
                                                           .palette = {},
                                                           .dotsPerInchX = info.dotsPerInchX,
                                                           .dotsPerInchY = info.dotsPerInchY}),
      .pixels = info.size,
      .size = SizePictureFromPixels(false, info.size.width, info.size.height, dotsPerInch)};
}

bool placePicture(const DataObject& data, std::string_view format) {
  const std::vector<std::uint8_t> bytes = data.read(format);
  const std::optional<ReadPicture> read = detectMetafile(bytes) ? readAsMetafile(bytes) : readAsBitmap(bytes);
  if (!read || read->file.empty() || !openPublication()) return false;
  PictureEntry entry;
  entry.pictureType = read->type;
  entry.formatName = read->formatName;
  entry.width = std::int16_t(std::min(read->pixels.width, 32767));
  entry.height = std::int16_t(std::min(read->pixels.height, 32767));
  entry.naturalWidth = read->size.width;
  entry.naturalHeight = read->size.height;
  if (addEmbeddedFile(*openPublication(), entry, read->file) != FileError::None) return false;

  OwnedObject picture = newObject(ObjectKindCode::Picture);
  picture->as<PictureData>()->geometry.pictureEntry = std::int16_t(AddPictureEntry(&entry));
  const Rect place{0, 0, read->size.width, read->size.height};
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
