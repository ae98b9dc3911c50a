/*
 * Finds how a camera was held in the Exif notes of a JPEG file, and copies such a file without its
 * notes. The copy goes from part to part, keeps what the picture needs and carries pixel data over
 * unchanged. An orientation other than upright survives in a small block of notes made anew.
 */
#include "platform/graphics/formats/jpeg_notes.h"

#include <algorithm>
#include <string_view>

namespace fv {

static constexpr std::string_view Signature("Exif\0\0", 6);
static constexpr int Orientation = 0x0112;

// The first directory tells, in either order of bytes.
int orientationIn(Bytes notes) {
  static constexpr int EntryBytes = 12;
  if (!asText(notes).starts_with(Signature)) return 0;
  const Bytes bytes = notes.subspan(Signature.size());
  const bool lastFirst = ByteReader(bytes).u8() == 'I';
  const auto number = [&](std::size_t at, int size) {
    std::uint32_t value = 0;
    for (int i = 0; i < size; ++i) {
      // Always puts the highest byte in first. The bytes 6, 0 of a file marked 'I' are read from
      // the back and give 6.
      value = value << 8 | ByteReader(bytes, at + std::size_t(lastFirst ? size - 1 - i : i)).u8();
    }
    return value;
  };
  // Places count from behind the signature, where the mark for the order of bytes stands.
  const std::size_t directory = number(4, 4), entries = number(directory, 2);
  for (std::size_t i = 0; i < entries; ++i) {
    const std::size_t entry = directory + 2 + i * EntryBytes;
    if (entry + EntryBytes > bytes.size()) break;
    // The value starts 8 bytes into the entry, and a short one fills the first two of its four
    // bytes.
    const int found = number(entry, 2) == Orientation ? int(number(entry + 8, 2)) : 0;
    if (found >= 1 && found <= 8) return found;
  }
  return 0;
}

// ---- Without them

namespace {
enum Mark : std::uint8_t {
  FirstPart = 0xC0,
  Restart = 0xD0,
  Start = 0xD8,
  End = 0xD9,
  Scan = 0xDA,
  Notes = 0xE0,
  Comment = 0xFE
};
}

// Resolution, colors and how they are stored.
static bool isOfPicture(std::uint8_t mark, Bytes content) {
  const auto isCalled = [&](std::string_view name) { return asText(content).starts_with(name); };
  if (mark < Notes || (mark > Notes + 15 && mark != Comment)) return true;
  return isCalled("JFIF") || isCalled("ICC_PROFILE") || isCalled("Adobe");
}

// Behind the pixels, in which no other mark than that of a restart comes.
static std::size_t endOfScan(Bytes jpeg, std::size_t at) {
  // A zero after 0xFF marks a plain data byte of 0xFF, not a part.
  const auto isInside = [](std::uint8_t next) { return next == 0 || (next >= Restart && next < Start); };
  while (at + 1 < jpeg.size() && (jpeg[at] != 0xFF || isInside(jpeg[at + 1]))) ++at;
  return at + 1 < jpeg.size() ? at : jpeg.size();
}

static std::vector<std::uint8_t> notesOf(int orientation) {
  // The length counts itself and all that follows: 2 + 6 for the signature + 26 for the directory
  // = 34.
  std::vector<std::uint8_t> notes = {0xFF, 0xE1, 0, 34};
  notes.insert(notes.end(), Signature.begin(), Signature.end());
  static constexpr std::uint8_t Directory[] = {'M', 'M', 0, 42, 0, 0, 0, 8, 0, 1, Orientation >> 8, Orientation & 255,
                                               0,   3,   0, 0,  0, 1, 0};
  notes.insert(notes.end(), std::begin(Directory), std::end(Directory));
  notes.insert(notes.end(), {std::uint8_t(orientation), 0, 0, 0, 0, 0, 0});
  return notes;
}

std::vector<std::uint8_t> withoutCameraNotes(Bytes jpeg) {
  std::vector<std::uint8_t> picture = {0xFF, Start};
  int orientation = 0;
  for (std::size_t at = 2, end = 0; at + 4 <= jpeg.size(); at = end) {
    const std::uint8_t mark = jpeg[at + 1];
    // Whatever is skipped moves on by a single byte, so the search finds the next mark.
    end = at + 1;
    if (jpeg[at] != 0xFF || mark == 0xFF || mark < FirstPart || (mark >= Restart && mark <= Start))
      continue;  // files may be filled up between their parts
    if (mark == End) break;
    // The length includes its own two bytes: a part at 20 with length 16 ends at 38. A damaged
    // length is cut to the file.
    end = std::min(at + 2 + std::size_t(jpeg[at + 2] << 8 | jpeg[at + 3]), jpeg.size());
    const Bytes content = jpeg.subspan(std::min(at + 4, end), end - std::min(at + 4, end));
    if (mark == Notes + 1 && orientation == 0) orientation = orientationIn(content);
    // The length of a scan covers only its head; the pixels follow without one.
    if (mark == Scan) end = endOfScan(jpeg, end);
    if (isOfPicture(mark, content))
      picture.insert(picture.end(), jpeg.begin() + std::ptrdiff_t(at), jpeg.begin() + std::ptrdiff_t(end));
  }
  picture.insert(picture.end(), {0xFF, End});
  const std::vector<std::uint8_t> notes = orientation > 1 ? notesOf(orientation) : std::vector<std::uint8_t>();
  // Directly behind the start mark, ahead of all parts that were kept.
  picture.insert(picture.begin() + 2, notes.begin(), notes.end());
  return picture;
}

}  // namespace fv
