#include "platform/graphics/metafiles/enhanced_fields.h"

namespace fv {

namespace {

class BitmapRecord : EnhancedFields {
 public:
  using EnhancedFields::EnhancedFields;

  bool play(Emr type);

 private:
  Rect sourceAt(std::size_t corner, std::size_t size) const {
    return fitted(std::int32_t(at(corner)), std::int32_t(at(corner + 4)), std::int32_t(at(size)),
                  std::int32_t(at(size + 4)));
  }
  static Rect fitted(std::int64_t x, std::int64_t y, std::int64_t width, std::int64_t height) {
    const auto within = [](std::int64_t v) { return int(std::clamp<std::int64_t>(v, 0, Image::MaxImagePixels)); };
    return {within(x), within(y), within(x + width), within(y + height)};
  }

  bool blit(bool stretched);
  bool maskBlit();
  bool slantedBlit();
  bool alphaBlend();
  bool transparentBlit();
  bool bitmap(bool stretched);
  bool gradient();
};

bool BitmapRecord::play(Emr type) {
  switch (type) {
    case Emr::BitBlt:
      return blit(false);
    case Emr::StretchBlt:
      return blit(true);
    case Emr::MaskBlt:
      return maskBlit();
    case Emr::PlgBlt:
      return slantedBlit();
    case Emr::SetDibitsToDevice:
      return bitmap(false);
    case Emr::StretchDibits:
      return bitmap(true);
    case Emr::AlphaBlend:
      return alphaBlend();
    case Emr::TransparentBlt:
      return transparentBlit();
    case Emr::GradientFill:
      return gradient();

    default:
      return false;
  }
}

bool BitmapRecord::blit(bool stretched) {
  in_.seek(AfterBounds);
  const RectF target = place();
  const std::uint32_t rule = in_.u32();
  if (at(88) == 0) {
    canvas_.fillRect(target, rule);
    return true;
  }
  const std::optional<RecordBitmap> bitmap = bitmapAt(84, 80);
  if (!bitmap) return false;
  canvas_.drawImage(target, bitmap->image, sourceAt(44, stretched ? 100 : 32), rule);
  return true;
}

bool BitmapRecord::maskBlit() {
  const std::optional<RecordBitmap> bitmap = bitmapAt(84, 80), mask = bitmapAt(112, 108);
  if (!mask) return blit(false);
  if (!bitmap || mask->image.bits() != 1 || mask->image.size() != bitmap->image.size()) return false;
  in_.seek(AfterBounds);
  canvas_.drawMasked(place(), bitmap->image, mask->image, sourceAt(44, 32));
  return true;
}

// Three corners of a slanted target: top left, top right, bottom left.
bool BitmapRecord::slantedBlit() {
  in_.seek(AfterBounds);
  const PointF corner = point(), right = point(), down = point();
  const std::optional<RecordBitmap> bitmap = bitmapAt(96, 92);
  const Rect source = sourceAt(48, 56);
  if (!bitmap || source.empty()) return false;
  const Matrix before = canvas_.now.world;
  canvas_.now.world =
      Matrix{right.x - corner.x, right.y - corner.y, down.x - corner.x, down.y - corner.y, corner.x, corner.y}.then(
          before);
  canvas_.drawImage({0, 0, 1, 1}, bitmap->image, source, std::uint32_t(BlitRule::SourceCopy));
  canvas_.now.world = before;
  return true;
}

bool BitmapRecord::alphaBlend() {
  in_.seek(AfterBounds);
  const RectF target = place();
  in_.skip(2);
  const std::uint32_t opacity = in_.u8();
  const bool ownAlpha = in_.u8() == 1;
  const std::size_t header = at(84), rows = at(92);
  std::optional<RecordBitmap> bitmap = bitmapAt(84, 80);
  if (!bitmap) return false;
  Image picture = std::move(bitmap->image);
  if (picture.bits() == 1) picture = withPalette(picture, {Black, White}, false);
  const bool hasAlpha = ownAlpha && bitmap->header.bitsPerPixel == 32 && header < rows;
  for (int y = 0; y < picture.height(); ++y) {
    const int stored = bitmap->header.topDown ? y : picture.height() - 1 - y;
    ByteReader row(record_, rows + bitmap->header.rowBytes() * std::size_t(stored));
    for (int x = 0; x < picture.width(); ++x) {
      std::uint32_t pixel = hasAlpha ? row.u32() : picture.pixels(y)[x];  // such rows are as we keep them
      std::uint32_t faded = 0;
      for (int shift = 0; shift < 32; shift += 8) faded |= ((pixel >> shift & 255) * opacity + 127) / 255 << shift;
      picture.pixels(y)[x] = faded;
    }
  }
  canvas_.drawImage(target, picture, sourceAt(44, 100), std::uint32_t(BlitRule::SourceCopy));
  return true;
}

bool BitmapRecord::transparentBlit() {
  in_.seek(AfterBounds);
  const RectF target = place();
  const Color missing = Color::fromValue(in_.u32());
  std::optional<RecordBitmap> bitmap = bitmapAt(84, 80);
  if (!bitmap) return false;
  Image picture = std::move(bitmap->image);
  if (picture.bits() == 1) picture = withPalette(picture, {Black, White}, false);
  for (int y = 0; y < picture.height(); ++y) {
    for (std::uint32_t *pixel = picture.pixels(y), *end = pixel + picture.width(); pixel < end; ++pixel) {
      if (*pixel == pixelOf(missing)) *pixel = 0;
    }
  }
  canvas_.drawImage(target, picture, sourceAt(44, 100), std::uint32_t(BlitRule::SourceCopy));
  return true;
}

bool BitmapRecord::bitmap(bool stretched) {
  in_.seek(AfterBounds);
  const PointF corner = point();
  std::optional<RecordBitmap> bitmap = bitmapAt(48, 64);
  if (!bitmap) return false;
  Rect source = sourceAt(32, 40);
  // The source counts from the bottom of a bitmap that is stored so.
  const int height = bitmap->header.size.height;
  if (!bitmap->header.topDown) source = fitted(source.left, height - source.bottom, source.width(), source.height());
  if (stretched) {
    const double width = std::int32_t(at(72)), tall = std::int32_t(at(76));
    canvas_.drawImage({corner.x, corner.y, corner.x + width, corner.y + tall}, bitmap->image, source, at(68));
  } else {
    const PointF size = canvas_.lengthOfPixels({double(source.width()), double(source.height())});
    canvas_.drawImage({corner.x, corner.y, corner.x + size.x, corner.y + size.y}, bitmap->image, source,
                      std::uint32_t(BlitRule::SourceCopy));
  }
  return true;
}

bool BitmapRecord::gradient() {
  in_.seek(AfterBounds);
  const std::size_t corners = in_.u32(), shapes = in_.u32();
  enum Mode { Across, Down, Triangles };
  const std::uint32_t mode = in_.u32();
  struct Corner {
    PointF at;
    Color color;
  };
  if (mode > Triangles || corners > in_.left() / 16) return false;
  std::vector<Corner> all(corners);
  for (Corner& corner : all) {
    corner.at = point();
    std::uint8_t channels[4];
    for (std::uint8_t& channel : channels) channel = std::uint8_t(in_.u16() >> 8);
    corner.color = {channels[0], channels[1], channels[2]};
  }
  const std::size_t each = mode == Triangles ? 3 : 2;
  if (shapes > in_.left() / (4 * each)) return false;
  for (std::size_t i = 0; i < shapes; ++i) {
    std::vector<Corner> used;
    for (std::size_t k = 0; k < each; ++k) {
      const std::uint32_t number = in_.u32();
      if (number >= all.size()) return false;
      used.push_back(all[number]);
    }
    if (mode != Triangles) {
      Image two(mode == Across ? 2 : 1, mode == Across ? 1 : 2, 32);
      two.setColor(0, 0, used[0].color);
      two.setColor(two.width() - 1, two.height() - 1, used[1].color);
      // The middle of each pixel has its color, so the outer halves lie beyond the box.
      const Image slope = scaled(two, mode == Across ? Size{512, 1} : Size{1, 512});
      const Rect inner = mode == Across ? Rect{128, 0, 384, 1} : Rect{0, 128, 1, 384};
      canvas_.drawImage({used[0].at.x, used[0].at.y, used[1].at.x, used[1].at.y}, slope, inner,
                        std::uint32_t(BlitRule::SourceCopy));
      continue;
    }
    const auto middle = [&](auto channel) {
      return std::uint8_t((used[0].color.*channel + used[1].color.*channel + used[2].color.*channel) / 3);
    };
    const LogicalBrush before = canvas_.now.brush;
    canvas_.now.brush = {Brush::solid({middle(&Color::red), middle(&Color::green), middle(&Color::blue)}), nullptr};
    Path shape;
    shape.addPolygon({used[0].at, used[1].at, used[2].at});
    canvas_.draw(shape, false, true);
    canvas_.now.brush = before;
  }
  return mode != Triangles;  // they get one color each
}

}  // namespace

bool playEnhancedBitmap(MetafileCanvas& canvas, MetafileObjects& objects, Bytes record) {
  return BitmapRecord(canvas, objects, record).play(Emr(ByteReader(record).u32()));
}

}  // namespace fv
