#include "exchange/pictures/documents_shown.h"

#include <algorithm>
#include <array>
#include <ranges>
#include <utility>

#include "exchange/pictures/picture_files.h"
#include "model/picture_entries.h"
#include "platform/desktop/dialogs/file_kinds.h"
#include "platform/desktop/flat_drawings.h"
#include "platform/desktop/outside_programs.h"
#include "platform/files/ascii.h"
#include "platform/files/files.h"
#include "platform/graphics/image_surface.h"
#include "platform/graphics/imaging.h"
#include "platform/graphics/metafiles/metafile_player.h"
#include "platform/graphics/metafiles/metafile_recorder.h"
#include "shared/inches.h"
#include "shared/paths.h"

namespace fv {

static constexpr int ScreenResolution = 96;

// ---- The first page of a document, without the empty paper around what is on it

static Rect inkOf(const Image& page) {
  Rect ink{page.width(), page.height(), 0, 0};
  const std::uint32_t paper = pixelOf(White);
  for (int y = 0; y < page.height(); ++y) {
    const std::uint32_t* row = page.pixels(y);
    for (int x = 0; x < page.width(); ++x) {
      if (row[x] == paper) continue;
      ink = {std::min(ink.left, x), std::min(ink.top, y), std::max(ink.right, x + 1), std::max(ink.bottom, y + 1)};
    }
  }
  return ink;
}

// Drawing programs fill their white paper first, which would hide what lies below the object. The position behind that
// record, or 0.
static std::size_t endOfPaper(const Metafile& page) {
  static constexpr int Side = 16;
  Image look = Image::create(Side, Side, 32);
  look.fill(Black);
  const Image before = look;
  const std::unique_ptr<Surface> surface = makeImageSurface(look);
  MetafilePlayer player(*surface, page, {0, 0, Side, Side});
  const auto isWhite = [&look](int inner) {
    return look.color(1 + inner % (Side - 2), 1 + inner / (Side - 2)) == White;
  };
  std::size_t position = 0;
  while (const std::optional<MetafileRecord> record = page.next(position)) {
    player.play(record->bytes);
    if (look == before) continue;
    return std::ranges::all_of(std::views::iota(0, (Side - 2) * (Side - 2)), isWhite) ? position : 0;
  }
  return 0;
}

static void playWithoutPaper(Surface& surface, const Metafile& page, const RectF& target) {
  const std::size_t paper = endOfPaper(page);
  MetafilePlayer player(surface, page, target);
  std::size_t position = 0;
  while (const std::optional<MetafileRecord> record = page.next(position)) {
    if (position != paper) player.play(record->bytes);
  }
}

// None: an empty page, which nobody could find again.
static std::optional<ShownDocument> trimmed(const Metafile& page) {
  static constexpr int LookResolution = 150, DrawnResolution = 600;
  const Size size = page.physicalSize();
  const auto pixels = [size](int resolution) {
    return Size{size.width * resolution / HundredthsPerInch + 1, size.height * resolution / HundredthsPerInch + 1};
  };
  const Size seen = pixels(LookResolution), drawn = pixels(DrawnResolution);
  Image look = Image::create(seen.width, seen.height, 32);
  if (size.width <= 0 || size.height <= 0 || look.isNull()) return ShownDocument{{page, {}}, {}, {}};
  const std::unique_ptr<Surface> surface = makeImageSurface(look);
  surface->fillRect({0, 0, double(seen.width), double(seen.height)}, Brush::solid(White));
  playMetafile(*surface, page, {0, 0, double(seen.width), double(seen.height)});
  const Rect ink = inkOf(look);
  if (ink.left >= ink.right) return std::nullopt;
  constexpr int Finer = DrawnResolution / LookResolution;
  const Size part{ink.width() * Finer, ink.height() * Finer};
  MetafileRecorder recorder(MetafileKind::Enhanced, part, DrawnResolution);
  recorder.clipRect({0, 0, double(part.width), double(part.height)}, ClipMode::Intersect);
  const double left = -ink.left * Finer, top = -ink.top * Finer;
  playWithoutPaper(recorder, page, {left, top, left + drawn.width, top + drawn.height});
  const auto hundredths = [](int seen) { return seen * HundredthsPerInch / LookResolution; };
  return ShownDocument{{recorder.finish(), {}}, {}, {hundredths(ink.left), hundredths(ink.top)}};
}

template <std::size_t Count>
static bool endsLike(const std::string& path, const std::array<const char*, Count>& endings) {
  const std::string ending = GetFileExtension(path);
  return std::ranges::any_of(endings, [&](const char* each) { return sameAscii(ending, each); });
}

static constexpr std::array Sheets = {"ods", "xls", "xlsx", "csv"};
static constexpr std::array OtherOfficeDocuments = {"odt",  "odp", "odg",  "odf", "doc",
                                                    "docx", "ppt", "pptx", "rtf", "txt"};

// A table is shown by itself, one that is larger than paper as it is printed.
static std::optional<DrawnFile> drawnPage(const std::string& path, const std::function<bool()>& goesOn) {
  static constexpr int LongestSheet = 42000;  // hundredths of a millimetre
  constexpr std::string_view Pdf = "%PDF-";
  const std::vector<std::uint8_t> start = readStartOfFile(path);
  const bool isPdf = asText(start).starts_with(Pdf);
  const bool isSheet = endsLike(path, Sheets);
  std::vector<std::uint8_t> bytes;
  if (!isPdf && !isSheet && !endsLike(path, OtherOfficeDocuments)) return std::nullopt;
  if (readWholeFile(path, bytes) != FileError::None) return std::nullopt;
  if (isPdf) return readDrawing(bytes, DrawingFile::Pdf);
  const auto drawn = [&](OutsideTask task) -> std::optional<DrawnFile> {
    const auto pdf = runOutside(task, bytes, GetFileExtension(path), 0, goesOn);
    return pdf ? readDrawing(*pdf, DrawingFile::Pdf) : std::nullopt;
  };
  if (isSheet) {
    std::optional<DrawnFile> sheet = drawn(OutsideTask::SheetToPdf);
    if (!sheet || std::max(sheet->size.width, sheet->size.height) <= LongestSheet) return sheet;
  }
  return drawn(OutsideTask::DocumentToPdf);
}

static std::optional<ShownDocument> firstPage(const std::string& path, const std::function<bool()>& goesOn) {
  const std::optional<DrawnFile> page = drawnPage(path, goesOn);
  if (!page) return std::nullopt;
  return page->metafile ? trimmed(*page->metafile) : ShownDocument{{std::nullopt, page->bitmap}, {}, {}};
}

// ---- Icon and name

static constexpr int IconSide = 48, IconGap = 6, Finer = 2;                         // than a screen
static constexpr Size IconPicture{144 * Finer, (IconSide + IconGap + 32) * Finer};  // with two lines

static PictureSource iconOf(const std::string& name) {
  const LabelStyle centered{.align = LabelAlign::Center, .wrap = true};
  Image picture = Image::create(IconPicture.width, IconPicture.height, 32);
  const std::unique_ptr<Surface> surface =
      makeImageSurface(picture, {.dotsPerInch = ScreenResolution * Finer, .touched = {}});
  const Image& icon = fileKindIcon(name, false, IconSide, Finer);
  const int left = (IconPicture.width - IconSide * Finer) / 2;
  surface->image({double(left), 0, double(left + icon.width()), double(icon.height())}, icon,
                 {0, 0, icon.width(), icon.height()});
  surface->label({0, (IconSide + IconGap) * Finer, picture.width(), picture.height()}, name, Black, centered);
  return {std::nullopt, std::move(picture)};
}

bool isFileIcon(const PictureSource& picture) {
  return !picture.metafile && Size{picture.bitmap.width(), picture.bitmap.height()} == IconPicture;
}

// ---- Anything

// The largest photographs have more pixels than paper shows, and would take many times the room of their files.
static std::optional<ShownDocument> pictureIn(const std::string& path) {
  static constexpr std::int64_t MostPixels = 16'000'000;
  std::vector<std::uint8_t> bytes;
  if (path.empty() || readWholeFile(path, bytes) != FileError::None) return std::nullopt;
  if (const std::optional<Metafile> drawing = readMetafile(bytes)) return ShownDocument{{drawing, {}}, {}, {}};
  const std::optional<Image> bitmap = readSmallerPicture(bytes, MostPixels);
  return bitmap ? std::optional(ShownDocument{{std::nullopt, *bitmap}, {}, {}}) : std::nullopt;
}

ShownDocument showDocument(const std::string& path, const std::function<bool()>& goesOn) {
  std::optional<ShownDocument> shown = pictureIn(readableFile(path));
  if (!shown) shown = firstPage(path, goesOn);
  const bool isIcon = !shown;
  if (isIcon) shown = {iconOf(GetPathFileName(path)), {}, {}};
  shown->size = naturalSize(shown->picture);
  if (isIcon) shown->size = {shown->size.width / Finer, shown->size.height / Finer};
  return *std::move(shown);
}

}  // namespace fv
