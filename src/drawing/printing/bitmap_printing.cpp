#include "drawing/printing/bitmap_printing.h"

#include <cmath>

#include "drawing/pictures/picture_cache.h"
#include "drawing/pictures/picture_colors.h"
#include "drawing/printing/postscript_templates.h"
#include "drawing/printing/turned_place.h"
#include "drawing/shapes/clip_paths.h"
#include "model/objects/object_geometry.h"
#include "model/objects/object_kinds.h"
#include "model/picture_entries.h"
#include "platform/graphics/pixels/image_operations.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

namespace {

// A picture as it prints, and how it is mirrored.
struct PrintedBitmap {
  const Image& pixels;
  bool colored = true;  // else one byte a pixel
  Color ink;            // of a picture of 1 bit
  bool across = false, down = false;

  bool bits() const { return pixels.bits() == 1; }
  int rowBytes() const { return bits() ? (pixels.width() + 7) / 8 : pixels.width() * (colored ? 3 : 1); }
};

std::string hexRow(const PrintedBitmap& bitmap, int y) {
  static constexpr char Digits[] = "0123456789abcdef";
  std::string text;
  const auto add = [&text](std::uint8_t byte) { text += Digits[byte >> 4], text += Digits[byte & 15]; };
  const int bytes = bitmap.rowBytes();
  text.reserve(std::size_t(bytes) * 2 + 2);
  for (int x = 0; bitmap.bits() && x < bytes; ++x) add(bitmap.pixels.row(y)[x]);
  for (int x = 0; !bitmap.bits() && x < bitmap.pixels.width(); ++x) {
    const std::uint32_t pixel = bitmap.pixels.pixels(y)[x];
    add(std::uint8_t(pixel >> 16));
    if (!bitmap.colored) continue;
    add(std::uint8_t(pixel >> 8));
    add(std::uint8_t(pixel));
  }
  return text + "\r\n";
}

void PsImageOut(Surface& surface, const PrintedBitmap& bitmap, const TurnedPlace& place) {
  const int width = bitmap.pixels.width(), height = bitmap.pixels.height();
  std::string text = fillPattern("\n/FV_ImageProc {\n/DataString %d string def\n", {bitmap.rowBytes()});
  if (bitmap.bits()) {
    text += fillPattern("%d 255 div %d 255 div %d 255 div setrgbcolor\n",
                        {bitmap.ink.red, bitmap.ink.green, bitmap.ink.blue});
  }
  text += fillPattern("%d %d translate\n", {place.at.x, place.at.y});
  if (std::abs(place.angle) > 0.005) text += fillPattern("%f rotate\n", {place.angle});
  text += fillPattern("%d %d scale\n", {place.width, -place.height});
  text += fillPattern("%d %d ", {width, height}) + (bitmap.bits() ? "false" : "8");
  text += fillPattern(" [ %d 0 0 %d %d %d ]\n", {bitmap.across ? -width : width, bitmap.down ? height : -height,
                                                 bitmap.across ? width : 0, bitmap.down ? 0 : height});
  text += "{ currentfile DataString readhexstring pop } bind ";
  text += bitmap.bits() ? "imagemask" : bitmap.colored ? "false 3 colorimage" : "image";
  text += "\n} def\n";
  constexpr std::string_view Start = "FV_ImageProc\n";
  const std::int64_t bytes = std::int64_t(height) * (2 * bitmap.rowBytes() + 2) + std::int64_t(Start.size());
  surface.postScript(text + formatText(StringId::BeginBinary, {bytes}) + std::string(Start));
  for (int y = 0; y < height; ++y) surface.postScript(hexRow(bitmap, y));
  surface.postScript(LoadStringRes(StringId::EndBinary));
}

// ---- For the image server

// Line ends in a name would become commands of the job.
std::string plainText(std::string text) {
  for (char& letter : text) {
    if (std::uint8_t(letter) < 32 || letter == 127) letter = ' ';
  }
  return text;
}

void PsOpiComments(const DrawContext& context, const PageObject& picture, const PrintedBitmap& bitmap) {
  const ObjectRects rects = objectRects(picture);
  const double across = double(bitmap.pixels.width()) / std::max(rects.full.width(), 1);
  const double down = double(bitmap.pixels.height()) / std::max(rects.full.height(), 1);
  const auto pixels = [](int length, double scale) { return std::int64_t(std::lround(length * scale)); };
  std::string text = "/OPI_Save save def\n";
  text += formatText(StringId::ALDImageFileName, {plainText(pictureEntryOf(&picture)->path)});
  text += formatText(StringId::ALDImageDimensions, {bitmap.pixels.width(), bitmap.pixels.height()});
  text += formatText(
      StringId::ALDImageCropRect,
      {pixels(rects.visible.left - rects.full.left, across), pixels(rects.visible.top - rects.full.top, down),
       pixels(rects.visible.right - rects.full.left, across), pixels(rects.visible.bottom - rects.full.top, down)});
  // Lower left, upper left, upper right, lower right of the picture, in points of the sheet.
  Corners frame = turnedFrame(picture);
  if (bitmap.across) std::swap(frame[0], frame[1]), std::swap(frame[2], frame[3]);
  if (bitmap.down) std::swap(frame[0], frame[3]), std::swap(frame[1], frame[2]);
  const DeviceFacts facts = context.surface.facts();
  std::array<PointF, 4> at;
  for (std::size_t i = 0; i < at.size(); ++i) {
    const PointF corner = context.mapping.exact(frame[(i + 3) % 4]);
    at[i] = {(corner.x - facts.paper.left) * 72 / facts.dotsPerInchX,
             (facts.paper.bottom - corner.y) * 72 / facts.dotsPerInchY};
  }
  text +=
      formatText(StringId::ALDImagePosition, {at[0].x, at[0].y, at[1].x, at[1].y, at[2].x, at[2].y, at[3].x, at[3].y});
  context.surface.postScript(text + std::string(LoadStringRes(StringId::BeginObjectImage)));
}

void PsEndOpi(Surface& surface) {
  surface.postScript(std::string(LoadStringRes(StringId::EndObject)) + "OPI_Save restore\n");
}

}  // namespace

bool PrintBitmapPicture(const DrawContext& context, PageObject& picture) {
  const PictureEntry* entry = pictureEntryOf(&picture);
  if (!entry || (entry->flags & PictureEntry::Embedded) || entry->path.empty()) return false;
  const std::shared_ptr<const PictureSource> source = pictureSource(picture, DrawTarget::Paper);
  if (!source || source->bitmap.isNull()) return false;

  const PictureColors colors(context, picture);
  const BlitStyle bits = colorsOfBits(picture, colors);
  const Image shown = colors.mapped(source->bitmap);
  if (shown.bits() == 1 ? bits.foreground.alpha == 0 : hasClearColor(picture) || hasClearParts(shown)) return false;
  const PrintedBitmap bitmap{.pixels = shown,
                             .colored = !context.plate && context.surface.facts().color,
                             .ink = bits.foreground,
                             .across = isFlippedAcross(&picture),
                             .down = isFlippedDown(&picture)};
  const ObjectClip clip(context, picture);
  std::vector<Point> frame;
  for (const Point& corner : turnedFrame(picture)) frame.push_back(context.mapping.toDevice(corner));
  if (shown.bits() == 1 && bits.background.alpha > 0) {  // the data paint black alone
    context.surface.polygon(Polygon(frame.begin(), frame.end()), Pen::none(), Brush::solid(bits.background));
  }
  context.surface.postScript("gsave\n");
  PsClipPolygon(context.surface, frame);
  PsOpiComments(context, picture, bitmap);
  PsImageOut(context.surface, bitmap, turnedPlaceOf(context, picture));
  PsEndOpi(context.surface);
  context.surface.postScript("grestore\n");
  return true;
}

}  // namespace fv
