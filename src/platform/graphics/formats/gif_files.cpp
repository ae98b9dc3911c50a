/*
 * Reads GIF files into full pictures, one for each frame, and writes pictures back as GIF, both
 * through giflib and in memory. On reading, the film goes through the records in file order: an
 * extension sets the style of the frame that follows, and that frame is drawn over a canvas that
 * lasts from frame to frame. On writing, every frame brings its own color table, and the bytes are
 * complete only after the library has closed its file.
 */
#include <gif_lib.h>

#include <algorithm>

#include "platform/graphics/formats/picture_codecs.h"

namespace fv {

namespace {

constexpr int OneColor = 0xF9, Loops = 0xFF;  // kinds of extension blocks

// The library keeps the address of this object for its calls to take, so it must stay where it is
// while the file is open.
struct Reading {
  ByteReader file;
  GifFileType* gif;

  explicit Reading(Bytes bytes) : file(bytes) {
    int error = 0;
    gif = DGifOpen(this, take, &error);
  }
  ~Reading() {
    if (gif) DGifCloseFile(gif, nullptr);
  }
  static int take(GifFileType* gif, GifByteType* to, int count) {
    const Bytes bytes = static_cast<Reading*>(gif->UserData)->file.take(std::size_t(count));
    std::copy(bytes.begin(), bytes.end(), to);
    // At the end of the file this is less than was asked for, which the library takes as a failed
    // read.
    return int(bytes.size());
  }
};

// No map gives no colors; every number is then out of range and the frame draws nothing.
std::vector<Color> colorsOf(const ColorMapObject* map) {
  std::vector<Color> colors;
  for (int i = 0; map && i < map->ColorCount; ++i) {
    colors.push_back({map->Colors[i].Red, map->Colors[i].Green, map->Colors[i].Blue});
  }
  return colors;
}

// What the blocks before a frame say about it.
struct FrameStyle {
  int milliseconds = 0;
  int disposal = DISPOSAL_UNSPECIFIED;
  // This value is negative, so no pixel number ever equals it.
  int transparent = NO_TRANSPARENT_COLOR;
};

class Film {
 public:
  Film(Reading& reading, Picture& picture, Extent extent)
      : gif_(reading.gif), picture_(picture), fileBytes_(reading.file.left()), extent_(extent) {}

  bool read() {
    GifRecordType type;
    do {
      // A file that breaks off between records keeps the frames read so far. Damage inside an
      // extension or a frame fails the whole file instead.
      if (DGifGetRecordType(gif_, &type) != GIF_OK) return picture_.info.frames > 0;
      const bool sound =
          type == EXTENSION_RECORD_TYPE ? readExtension() : type != IMAGE_DESC_RECORD_TYPE || readFrame();
      if (!sound) return false;
      // With Extent::Info no frame is ever stored, so the loop goes on and counts them all.
      if (extent_ == Extent::FirstFrame && !picture_.frames.empty()) return true;
    } while (type != TERMINATE_RECORD_TYPE);
    return picture_.info.frames > 0;
  }

 private:
  bool readExtension() {
    int kind = 0;
    GifByteType* block = nullptr;
    if (DGifGetExtension(gif_, &kind, &block) != GIF_OK) return false;
    bool looping = false;
    // Each block starts with its own length, so block[0] is a count and the content begins at
    // block[1].
    while (block) {
      GraphicsControlBlock control;
      if (kind == OneColor && DGifExtensionToGCB(block[0], block + 1, &control) == GIF_OK) {
        // The file counts time in hundredths of a second: 7 becomes 70 milliseconds.
        style_ = {control.DelayTime * 10, control.DisposalMode, control.TransparentColor};
      } else if (kind == Loops && looping && block[0] == 3 && block[1] == 1) {
        // The number of times after the first one; 0 for ever.
        const int more = block[2] | block[3] << 8;
        // The bytes 3, 1, 2, 0 mean two more times, so the film runs 3 times in all.
        picture_.repeats = more == 0 ? 0 : more + 1;
      }
      // Set after the block is used, because the name comes in one block and the count in the
      // next.
      looping = block[0] == 11 && std::equal(block + 1, block + 12, "NETSCAPE2.0");
      if (DGifGetExtensionNext(gif_, &block) != GIF_OK) return false;
    }
    return true;
  }

  bool readFrame() {
    if (DGifGetImageDesc(gif_) != GIF_OK) return false;
    const GifImageDesc& place = gif_->Image;
    const Size size = picture_.info.size;
    // All frames together must not ask for more than one picture may. Small changes make large frames from few bytes.
    constexpr std::size_t SmallFilm = 8192;
    const int drafts = style_.disposal == DISPOSE_PREVIOUS ? 2 : 1;  // canvas_, and what it was before
    // Counted in rows of the full picture, whatever part the frame covers. The third frame of a
    // film 100 high, with an earlier canvas to keep, asks for 100 * (3 + 2) = 500 rows.
    const std::int64_t rows = std::int64_t(size.height) * (++picture_.info.frames + drafts);
    if (place.Width < 1 || place.Height < 1 || !canHold(fileBytes_ + SmallFilm, 4096, size.width, rows)) return false;
    // A frame's own colors go before those of the whole file.
    const ColorMapObject* map = place.ColorMap ? place.ColorMap : gif_->SColorMap;
    const std::vector<Color> colors = colorsOf(map);
    if (picture_.info.frames == 1) {
      picture_.info.bitsPerPixel = map ? map->BitsPerPixel : 8;
      picture_.palette = colors;
    }
    // The first frame that names a valid transparent color decides for the picture.
    if (style_.transparent >= 0 && style_.transparent < int(colors.size()) && !picture_.transparentColor) {
      picture_.transparentColor = colors[std::size_t(style_.transparent)];
    }
    if (extent_ == Extent::Info) return skipFrame();

    if (canvas_.isNull()) canvas_ = Image(size.width, size.height, 32);
    Image before;
    if (style_.disposal == DISPOSE_PREVIOUS) before = canvas_;
    if (!readRows(colors)) return false;
    // Stored before the disposal, which only prepares the canvas for the next frame.
    picture_.frames.push_back({canvas_, style_.milliseconds});
    if (style_.disposal == DISPOSE_PREVIOUS) canvas_ = std::move(before);
    if (style_.disposal == DISPOSE_BACKGROUND) clear();
    // A style holds for one frame; without this, a frame with no control block would inherit the
    // time and transparency of the one before.
    style_ = {};
    return true;
  }

  // Steps over the packed blocks without unpacking them, up to the null block that ends the frame.
  // The reader then stands at the next record, as after readRows.
  bool skipFrame() {
    int size = 0;
    GifByteType* block = nullptr;
    if (DGifGetCode(gif_, &size, &block) != GIF_OK) return false;
    while (block) {
      if (DGifGetCodeNext(gif_, &block) != GIF_OK) return false;
    }
    style_ = {};
    return true;
  }

  bool readRows(const std::vector<Color>& colors) {
    const GifImageDesc place = gif_->Image;
    std::vector<GifPixelType> numbers(std::size_t(place.Width));
    const auto readRow = [&](int row) {
      // Rows below the canvas are read as well, since the library unpacks them in sequence; only
      // their pixels are dropped.
      if (DGifGetLine(gif_, numbers.data(), place.Width) != GIF_OK) return false;
      const int y = place.Top + row;
      for (int i = 0; i < place.Width; ++i) {
        const int x = place.Left + i, number = numbers[std::size_t(i)];
        // A skipped pixel keeps what earlier frames left on the canvas.
        if (number == style_.transparent || number >= int(colors.size()) || x >= canvas_.width() ||
            y >= canvas_.height()) {
          continue;
        }
        canvas_.pixels(y)[x] = pixelOf(colors[std::size_t(number)]);
      }
      return true;
    };
    if (!place.Interlace) {
      for (int row = 0; row < place.Height; ++row) {
        if (!readRow(row)) return false;
      }
      return true;
    }
    // Ten rows come as 0, 8, then 4, then 2, 6, then 1, 3, 5, 7, 9.
    constexpr int First[] = {0, 4, 2, 1}, Step[] = {8, 8, 4, 2};
    for (int pass = 0; pass < 4; ++pass) {
      for (int row = First[pass]; row < place.Height; row += Step[pass]) {
        if (!readRow(row)) return false;
      }
    }
    return true;
  }

  // Wipes only the frame's own rectangle, cut to the canvas, and to fully transparent rather than
  // to the file's background color. The library still holds the place of the frame just read.
  void clear() {
    const GifImageDesc& place = gif_->Image;
    const int right = std::min(place.Left + place.Width, canvas_.width());
    for (int y = place.Top; y < std::min(place.Top + place.Height, canvas_.height()); ++y) {
      for (int x = place.Left; x < right; ++x) canvas_.pixels(y)[x] = 0;
    }
  }

  GifFileType* gif_;
  Picture& picture_;
  std::size_t fileBytes_;
  Extent extent_;
  FrameStyle style_;
  Image canvas_;
};

struct Writing {
  ByteWriter file;
  GifFileType* gif;

  Writing() {
    int error = 0;
    gif = EGifOpen(this, put, &error);
  }
  ~Writing() { close(); }
  // Closing writes the end of the file and may fail, so writeGif calls it and looks at the result.
  // The null pointer keeps the destructor from closing twice.
  bool close() {
    const bool good = gif && EGifCloseFile(gif, nullptr) == GIF_OK;
    gif = nullptr;
    return good;
  }
  static int put(GifFileType* gif, const GifByteType* from, int count) {
    static_cast<Writing*>(gif->UserData)->file.append({from, std::size_t(count)});
    return count;
  }
};

// Half transparent and more.
bool isClear(const Image& picture, int x, int y) { return picture.bits() == 32 && picture.pixels(y)[x] >> 24 < 128; }

bool hasClearPixels(const Image& picture) {
  for (int y = 0; y < picture.height(); ++y) {
    for (int x = 0; x < picture.width(); ++x) {
      if (isClear(picture, x, y)) return true;
    }
  }
  return false;
}

bool writeFrame(Writing& writing, const PictureFrame& frame, PictureOptions options, bool film) {
  const Image& picture = frame.image;
  const bool clear = hasClearPixels(picture);
  options.bitsPerPixel = std::min(options.bitsPerPixel, 8);
  // One number is left free for the clear pixels: with 4 bits, 15 colors are chosen and number 15
  // becomes the transparent one.
  if (clear && options.palette.empty()) options.palette = choosePalette(picture, (1 << options.bitsPerPixel) - 1);
  IndexedImage numbers = indexedFor(picture, options);
  const int transparent = clear ? std::min(255, int(numbers.colors.size())) : NO_TRANSPARENT_COLOR;
  if (clear) numbers.colors.resize(std::size_t(transparent) + 1, options.clearColor);

  // The library takes only tables whose length is a power of two. Five colors get a table of 8,
  // and a single one a table of 2.
  std::vector<GifColorType> colors(std::size_t(1) << std::max(1, GifBitSize(int(numbers.colors.size()))));
  for (std::size_t i = 0; i < numbers.colors.size(); ++i) {
    colors[i] = {numbers.colors[i].red, numbers.colors[i].green, numbers.colors[i].blue};
  }
  for (int y = 0; y < picture.height() && clear; ++y) {
    for (int x = 0; x < picture.width(); ++x) {
      if (isClear(picture, x, y))
        numbers.numbers[std::size_t(y) * std::size_t(picture.width()) + std::size_t(x)] = std::uint8_t(transparent);
    }
  }
  // The time and the transparent number both live in this block, which must come before the frame
  // it describes. A single opaque picture needs neither.
  if (film || clear) {
    const GraphicsControlBlock control{clear && film ? DISPOSE_BACKGROUND : DISPOSAL_UNSPECIFIED, false,
                                       frame.milliseconds / 10, transparent};
    GifByteType block[4];
    const std::size_t size = EGifGCBToExtension(&control, block);
    if (EGifPutExtension(writing.gif, OneColor, int(size), block) != GIF_OK) return false;
  }
  ColorMapObject* map = GifMakeMapObject(int(colors.size()), colors.data());
  const bool begun =
      EGifPutImageDesc(writing.gif, 0, 0, picture.width(), picture.height(), options.interlaced, map) == GIF_OK;
  // The library has made its own copy by now.
  GifFreeMapObject(map);
  const auto putRow = [&](int y) {
    return EGifPutLine(writing.gif, const_cast<std::uint8_t*>(numbers.row(y)), picture.width()) == GIF_OK;
  };
  bool good = begun;
  constexpr int First[] = {0, 4, 2, 1}, Step[] = {8, 8, 4, 2};
  for (int pass = 0; pass < (options.interlaced ? 4 : 1); ++pass) {
    const int step = options.interlaced ? Step[pass] : 1;
    // After the first failed row no other is written, in this pass or a later one.
    for (int y = First[pass]; good && y < picture.height(); y += step) good = putRow(y);
  }
  return good;
}

bool putRepeats(Writing& writing, int repeats) {
  // The file counts the times after the first, with 0 for ever: 3 becomes 2, and 0 stays 0. A
  // value of 1 would also give 0, so the caller writes no block for it.
  const int more = std::max(0, repeats - 1);
  const GifByteType block[3] = {1, GifByteType(more), GifByteType(more >> 8)};
  return EGifPutExtensionLeader(writing.gif, Loops) == GIF_OK &&
         EGifPutExtensionBlock(writing.gif, 11, "NETSCAPE2.0") == GIF_OK &&
         EGifPutExtensionBlock(writing.gif, 3, block) == GIF_OK && EGifPutExtensionTrailer(writing.gif) == GIF_OK;
}

}  // namespace

std::optional<Picture> readGif(Bytes file, Extent extent) {
  Reading reading(file);
  if (!reading.gif) return std::nullopt;
  Picture picture;
  picture.info.size = {reading.gif->SWidth, reading.gif->SHeight};
  // Film counts from here and takes a count above 0 as success.
  picture.info.frames = 0;
  if (!Film(reading, picture, extent).read()) return std::nullopt;
  return picture;
}

std::vector<std::uint8_t> writeGif(std::span<const PictureFrame> frames, const PictureOptions& options) {
  // There must be at least one frame; the first one sets the size that all others have to match.
  const Size size = frames[0].image.size();
  const bool fits =
      std::all_of(frames.begin(), frames.end(), [&](const PictureFrame& frame) { return frame.image.size() == size; });
  if (!fits || size.width > 0xFFFF || size.height > 0xFFFF) return {};
  Writing writing;
  if (!writing.gif) return {};
  const bool film = frames.size() > 1;
  // Must come before the screen description, which writes the version into the file. The
  // extensions belong to GIF89a.
  EGifSetGifVersion(writing.gif, true);
  bool good = EGifPutScreenDesc(writing.gif, size.width, size.height, 8, 0, nullptr) == GIF_OK;
  if (good && film && options.repeats != 1) good = putRepeats(writing, options.repeats);
  for (const PictureFrame& frame : frames) good = good && writeFrame(writing, frame, options, film);
  // Closes first, so that it happens after a failure too; the bytes are taken only then.
  good = writing.close() && good;
  return good ? std::move(writing.file.bytes) : std::vector<std::uint8_t>();
}

}  // namespace fv
