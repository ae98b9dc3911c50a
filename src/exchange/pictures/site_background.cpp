#include "exchange/pictures/site_background.h"

#include <algorithm>

#include "drawing/object_drawers.h"
#include "drawing/pictures/picture_cache.h"
#include "exchange/pictures/picture_files.h"
#include "model/doors.h"
#include "model/objects/object_lists.h"
#include "model/publication.h"
#include "platform/files/folders.h"
#include "platform/graphics/image_surface.h"
#include "platform/graphics/imaging.h"
#include "platform/graphics/metafiles/metafile_player.h"
#include "shared/inches.h"
#include "shared/paths.h"
#include "shared/samples.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

static constexpr int BrowserDotsPerInch = 96;

std::string backgroundFile(const SiteSettings& site) {
  const std::string& path = site.backgroundPicture;
  if (path.empty() || !(site.siteFlags & SiteSettings::BackgroundPicture)) return {};
  const Publication* publication = openPublication();
  if (!(publication && publication->barredLinks.contains(path)) && fileExists(path)) return path;
  // On another machine, or when the publication was moved with what stands beside it, a picture lies elsewhere.
  const std::string shipped = sampleFolder(LoadStringRes(StringId::KeyWebImagesDir));
  for (const std::string& folder : {publication ? publication->folder : std::string(), shipped}) {
    const std::string moved = joinPath(folder, GetPathFileName(path));
    if (standsIn(moved, folder)) return moved;
  }
  return {};
}

// ---- One tile

static Size sizeInBrowser(const PictureSource& source, const std::string& copy) {
  const auto pixels = [](int length, double unitsPerInch) {
    return std::max(1, int(double(length) * BrowserDotsPerInch / unitsPerInch + 0.5));
  };
  if (source.metafile) {
    const Size size = source.metafile->physicalSize();
    if (size.width < 1 || size.height < 1) return {};
    return {pixels(size.width, HundredthsPerInch), pixels(size.height, HundredthsPerInch)};
  }
  // Pixels that the user brought count as they are, whatever resolution the file names.
  const std::optional<Picture> drawn = copy.empty() ? std::nullopt : readPictureFile(copy);
  const double dots = drawn && drawn->info.dotsPerInchX > 0 ? drawn->info.dotsPerInchX : BrowserDotsPerInch;
  return {pixels(source.bitmap.width(), dots), pixels(source.bitmap.height(), dots)};
}

Image backgroundTile(const std::string& file, Color ground) {
  const std::string readable = readableFile(file);
  const std::shared_ptr<const PictureSource> source = readPictureSource(readable, PictureDetail::All);
  if (!source) return {};
  const Size size = sizeInBrowser(*source, readable == file ? std::string() : readable);
  static constexpr int MostPixels = 4096;  // on a side: more is seen on no page, whatever size a drawing claims
  Image tile = Image::create(std::min(size.width, MostPixels), std::min(size.height, MostPixels), 32);
  if (tile.isNull()) return {};
  tile.fill(ground);
  const std::unique_ptr<Surface> surface = makeImageSurface(tile);
  const RectF whole(0, 0, size.width, size.height);
  if (source->metafile) {
    playMetafile(*surface, *source->metafile, whole);
  } else {
    surface->image(whole, source->bitmap, {0, 0, source->bitmap.width(), source->bitmap.height()});
  }
  return tile;
}

void measureBackground(SiteSettings& site) {
  const std::string file = backgroundFile(site);
  const Image tile = file.empty() ? Image() : backgroundTile(file, White);
  site.backgroundWidth = tile.width();
  site.backgroundHeight = tile.height();
}

static Image tiled(const Image& tile, Size size) {
  static constexpr Point Margin{12, 8};  // browsers begin with the window's corner, the page lies within it
  Image paper = Image::create(size.width, size.height, 32);
  for (int y = 0; y < paper.height(); ++y) {
    const std::uint32_t* from = tile.pixels((y + Margin.y) % tile.height());
    std::uint32_t* to = paper.pixels(y);
    for (int x = 0; x < paper.width(); ++x) to[x] = from[(x + Margin.x) % tile.width()];
  }
  return paper;
}

// ---- Behind the pages

namespace {

struct BackgroundCache {
  struct Made {
    PictureFile from;
    ColorValue color = WhiteValue;
    Size size;
    friend bool operator==(const Made&, const Made&) = default;
  } made;
  Image paper;  // null: the file can't be shown
};

}  // namespace

static void drawWhole(Surface& surface, const RectF& area, const Image& picture) {
  if (!picture.isNull()) surface.image(area, picture, {0, 0, picture.width(), picture.height()});
}

void DrawPageBackground(const DrawContext& context, const ObjectList* list) {
  const Publication* publication = openPublication();
  const std::string file = publication && publication->web ? backgroundFile(*publication->web) : std::string();
  if (file.empty()) return;
  const Rect page = GetListDefaults(list).rect();
  static constexpr int UnitsInPixel = TwipsPerInch / BrowserDotsPerInch;
  const auto pixels = [](int length) { return (length + UnitsInPixel - 1) / UnitsInPixel; };
  const Size size{pixels(page.width()), pixels(page.height())};
  const BackgroundCache::Made wanted{{file, fileStamp(file)}, publication->web->backgroundColor, size};
  BackgroundCache& cache = session().part<BackgroundCache>();
  if (!(cache.made == wanted)) {
    const Image tile = backgroundTile(file, Color::fromValue(wanted.color));
    cache = {wanted, tile.isNull() ? Image() : tiled(tile, size)};
  }
  // Pixel for pixel where the page is as large as in a browser, so the last one may lie beyond its edge.
  const Rect sheet = context.mapping.deviceRect(page);
  const double scaleX = context.mapping.scaleX() * UnitsInPixel, scaleY = context.mapping.scaleY() * UnitsInPixel;
  const int level = context.surface.save();
  context.surface.clipRect(sheet);
  drawWhole(context.surface,
            {double(sheet.left), double(sheet.top), sheet.left + size.width * scaleX, sheet.top + size.height * scaleY},
            cache.paper);
  context.surface.restore(level);
}

// ---- In small

void DrawSchemePreview(Surface& surface, const Rect& area, const SiteSettings& site) {
  static constexpr int Zoom = 37;  // percent
  const Color ground = Color::fromValue(site.backgroundColor);
  surface.fillRect(area, Brush::solid(ground));
  const std::string file = backgroundFile(site);
  const Image tile = file.empty() ? Image() : backgroundTile(file, ground);
  if (!tile.isNull()) drawWhole(surface, area, tiled(tile, {area.width() * 100 / Zoom, area.height() * 100 / Zoom}));

  const struct {
    StringId text;
    ColorValue color;
  } lines[] = {{StringId::BodyText, site.textColor},
               {StringId::Hyperlink, site.linkColor},
               {StringId::FollowedHyperlink, site.followedLinkColor}};
  static constexpr int Inset = 4, Step = 20, WideStep = 35;
  const int step = area.height() > 2 * Inset + 3 * WideStep ? WideStep : Step;
  Rect line{area.left + Inset, area.top + Inset, area.right - Inset, area.top + Inset + step};
  for (const auto& [text, color] : lines) {
    surface.label(line, LoadStringRes(text), Color::fromValue(color), {.align = LabelAlign::Center});
    line = {line.left, line.bottom, line.right, line.bottom + step};
  }
}

Image RenderSchemePreview(const SiteSettings& site, Size size) {
  Image preview = Image::create(size.width, size.height, 32);
  if (!preview.isNull()) DrawSchemePreview(*makeImageSurface(preview), {0, 0, size.width, size.height}, site);
  return preview;
}

}  // namespace fv
