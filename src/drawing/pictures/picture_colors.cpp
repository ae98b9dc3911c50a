#include "drawing/pictures/picture_colors.h"

#include <cstdio>

#include "drawing/drawing_state.h"
#include "drawing/print_state.h"
#include "model/colors/color_table.h"
#include "model/picture_entries.h"
#include "platform/graphics/pixels/image_operations.h"
#include "shared/color_arithmetic.h"
#include "shared/settings.h"

namespace fv {

std::vector<std::uint8_t> storeExchangedColors(std::span<const ExchangedColor> colors) {
  static constexpr std::size_t LastBytes = 12;  // room for one color more
  if (colors.empty()) return {};
  ByteWriter to;
  to.u16(std::uint16_t(colors.size()));
  for (const ExchangedColor& color : colors) {
    to.u32(color.from);
    to.u32(color.to);
    to.u16(color.place);
    to.u16(color.entry);
  }
  to.bytes.resize(to.bytes.size() + LastBytes);
  return std::move(to.bytes);
}

// A count, then for each color the one before, the one after, and four bytes more.
ExchangedColors exchangedColors(Bytes stored) {
  static constexpr std::size_t EntrySize = 12;
  ExchangedColors colors;
  ByteReader reader(stored);
  const std::size_t count = std::min<std::size_t>(reader.u16(), stored.size() / EntrySize);
  for (std::size_t i = 0; i < count; ++i) {
    const ColorValue from = reader.u32() & WhiteValue, to = reader.u32() & WhiteValue;
    reader.skip(4);
    colors.emplace(from, to);  // of two for one color the first holds
  }
  return colors;
}

Bytes storedColorMap(const PageObject& picture) {
  if (const OleData* ole = picture.as<OleData>()) return ole->colorMap;
  const PictureEntry* entry = pictureEntryOf(&picture);
  return entry ? Bytes(entry->colorMap) : Bytes();
}

// On the plates of the four inks all pictures have the tone that the settings say, else each has its own.
static PrintTone printTone(const DrawContext& context, const PageObject& picture) {
  const PictureEntry* entry = pictureEntryOf(&picture);
  const bool isBitmap = entry && entry->isBitmap();
  if (!isBitmap || context.target != DrawTarget::Paper || !printState().has(PrintFlags::JobRunning)) return {};
  PrintTone tone;
  if (printState().has(PrintFlags::Process)) {
    const std::string setting = ReadSetting("Printing", "BrightnessContrast");
    std::sscanf(setting.c_str(), "%d,%d,%lf", &tone.brightness, &tone.contrast, &tone.gamma);
  } else {
    const PictureGeometry& geometry = picture.as<PictureData>()->geometry;
    tone = {geometry.brightness, geometry.contrast};
  }
  return tone;
}

PictureColors::PictureColors(const DrawContext& context, const PageObject& picture)
    : exchanged_(exchangedColors(storedColorMap(picture))),
      tint_(pictureTint(&picture)),
      tone_(printTone(context, picture)) {
  const ColorValue color = pictureColor(&picture);
  if (color == OwnColors) {
    plate_ = context.plate;
  } else {
    base_ = drawnColor(context, color).value_or(White.withAlpha(0));
  }
}

// Weights of the eye for red, green and blue: 6, 10 and 5.
static int lightness(Color color) { return (6 * color.red + 10 * color.green + 5 * color.blue + 10) / 21; }

static Color shade(Color base, int light) {
  const auto channel = [light](int value) { return std::uint8_t(value + (255 - value) * light / 255); };
  return {channel(base.red), channel(base.green), channel(base.blue)};
}

Color PictureColors::recolored(Color color) const {
  const std::uint8_t alpha = base_ && base_->alpha == 0 ? 0 : color.alpha;
  if (const auto found = exchanged_.find(color.value()); found != exchanged_.end()) {
    color = Color::fromValue(found->second);
  }
  if (base_) color = shade(*base_, lightness(color));
  return color.withAlpha(alpha);
}

Color PictureColors::mapped(Color color) const {
  color = recolored(color);
  if (!plate_) return TintColor(color, tint_);
  const std::optional<Color> onPlate = plate_->onPlate(color.value(), PatternCode::Solid, tint_);
  return onPlate ? onPlate->withAlpha(color.alpha) : White.withAlpha(0);
}

Color PictureColors::pixel(Color color) const {
  color = TintColor(recolored(color), tint_);
  return plate_ ? plate_->pixelOnPlate(color) : color;
}

static Image withTone(const Image& picture, const PrintTone& tone) {
  if (tone == PrintTone()) return picture;
  const Image result = withBrightness(picture, tone.brightness, tone.contrast);
  return tone.gamma > 0 ? withGamma(result, tone.gamma) : result;
}

Image PictureColors::mapped(const Image& picture) const {
  if (changeNothing() || picture.bits() != 32) return picture;
  Image result = withTone(picture, tone_);
  // A photograph uses the same colors over and over.
  static constexpr int KnownBits = 16;
  struct Known {
    std::uint32_t from, to;
  };
  std::vector<Known> known(std::size_t(1) << KnownBits, {0, pixelOf(pixel(Color{0, 0, 0, 0}))});
  for (int y = 0; y < picture.height(); ++y) {
    std::uint32_t* pixels = result.pixels(y);
    for (int x = 0; x < picture.width(); ++x) {
      Known& color = known[pixels[x] * 0x9E3779B1u >> (32 - KnownBits)];
      if (color.from != pixels[x]) color = {pixels[x], pixelOf(pixel(result.color(x, y)))};
      pixels[x] = color.to;
    }
  }
  return result;
}

bool hasClearColor(const PageObject& picture) {
  const PictureEntry* entry = pictureEntryOf(&picture);
  return entry && (entry->flags & PictureEntry::HasTransparentColor);
}

BlitStyle colorsOfBits(const PageObject& object, const PictureColors& colors) {
  const PictureData* picture = object.as<PictureData>();
  const bool onlyBlack = picture && picture->style.backgroundMode == BackgroundMode::Transparent;
  const bool whiteIsClear = hasClearColor(object) && pictureEntryOf(&object)->transparentColor == WhiteValue;
  BlitStyle style{.foreground = colors.mapped(Black), .background = colors.mapped(White)};
  if (onlyBlack || whiteIsClear) style.background.alpha = 0;
  return style;
}

namespace {

class RecoloringSurface final : public Surface {
 public:
  RecoloringSurface(Surface& surface, const PictureColors& colors) : below_(surface), colors_(colors) {}

  DeviceFacts facts() const override { return below_.facts(); }
  int save() override { return below_.save(); }
  void restore(int level) override { below_.restore(level); }
  void clipRect(const RectF& rect, ClipMode mode) override { below_.clipRect(rect, mode); }
  void clipPath(const Path& path, FillRule rule, ClipMode mode) override { below_.clipPath(path, rule, mode); }
  void clipRegion(const Region& region) override { below_.clipRegion(region); }
  void resetClip(int level) override { below_.resetClip(level); }
  Rect clipBox() const override { return below_.clipBox(); }
  bool isVisible(const Rect& rect) const override { return below_.isVisible(rect); }
  void setMapping(const Matrix& matrix) override { below_.setMapping(matrix); }
  Matrix mapping() const override { return below_.mapping(); }
  void setRule(PenRule rule) override { below_.setRule(rule); }
  PenRule rule() const override { return below_.rule(); }
  void setBrushGrid(const BrushGrid& grid) override { below_.setBrushGrid(grid); }
  BrushGrid brushGrid() const override { return below_.brushGrid(); }

  void path(const Path& path, const Pen& pen, const Brush& brush, FillRule rule) override {
    Pen line = pen;
    line.color = colors_.mapped(pen.color);
    below_.path(path, line, mapped(brush), rule);
  }
  void image(const RectF& target, const Image& picture, const Rect& source, const BlitStyle& style) override {
    BlitStyle mappedStyle = style;
    mappedStyle.pattern = mapped(style.pattern);
    if (style.rule == BlitRule::SourceCopy) {  // else the black and white of a mask
      mappedStyle.foreground = colors_.mapped(style.foreground);
      mappedStyle.background = colors_.mapped(style.background);
    }
    below_.image(target, colors_.mapped(picture), source, mappedStyle);
  }
  void maskedImage(const RectF& target, const Image& picture, const Image& mask, const Rect& source) override {
    below_.maskedImage(target, colors_.mapped(picture), mask, source);
  }
  void patternBlit(const RectF& target, const Brush& pattern, BlitRule rule) override {
    below_.patternBlit(target, mapped(pattern), rule);
  }
  void text(PointF baseline, std::u32string_view characters, std::span<const double> advances, const Font& font,
            Color color) override {
    below_.text(baseline, characters, advances, font, colors_.mapped(color));
  }
  void label(const Rect& rect, std::string_view text, Color color, const LabelStyle& style) override {
    below_.label(rect, text, colors_.mapped(color), style);
  }
  Size labelSize(std::string_view text, const LabelStyle& style, int maxWidth) const override {
    return below_.labelSize(text, style, maxWidth);
  }
  bool postScript(std::string_view code) override { return below_.postScript(code); }

 private:
  Brush mapped(Brush brush) const {
    brush.color = colors_.mapped(brush.color);
    brush.background = colors_.mapped(brush.background);
    return brush;
  }

  Surface& below_;
  const PictureColors& colors_;
};

}  // namespace

std::unique_ptr<Surface> makeRecoloringSurface(Surface& surface, const PictureColors& colors) {
  return std::make_unique<RecoloringSurface>(surface, colors);
}

}  // namespace fv
