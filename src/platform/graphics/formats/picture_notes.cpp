#include "platform/graphics/formats/picture_notes.h"

#include <algorithm>
#include <string_view>

#include "platform/graphics/formats/jpeg_notes.h"
#include "platform/graphics/imaging.h"

namespace fv {

// ---- GIF: blocks of pieces up to 255 bytes, each after its length

static void skipPieces(ByteReader& from) {
  while (const std::uint8_t length = from.u8()) from.skip(length);
}

static void skipColors(ByteReader& from, std::uint8_t flags) {
  if (flags & 0x80) from.skip(std::size_t(3) << ((flags & 7) + 1));
}

// Of the programs' own blocks those that repeat a film and correct its colors.
static bool isOfGifPicture(std::uint8_t kind, Bytes content) {
  enum Kind : std::uint8_t { Comment = 0xFE, OfProgram = 0xFF };
  const std::string_view name = asText(content.subspan(std::min<std::size_t>(content.size(), 1)));
  const auto isCalled = [&](std::string_view known) { return name.starts_with(known); };
  return kind == OfProgram ? isCalled("NETSCAPE") || isCalled("ANIMEXTS") || isCalled("ICCRGBG1") : kind != Comment;
}

static std::vector<std::uint8_t> gifWithoutNotes(Bytes file) {
  enum Block : std::uint8_t { Extension = 0x21, Frame = 0x2C, End = 0x3B };
  constexpr std::size_t FlagsAt = 10, HeadSize = 13;
  ByteReader from(file, FlagsAt);
  const std::uint8_t flags = from.u8();
  from.seek(HeadSize);
  skipColors(from, flags);
  ByteWriter bare;
  bare.append(file.first(from.position()));
  for (std::size_t start = from.position(); from.good() && from.left() > 0; start = from.position()) {
    const std::uint8_t block = from.u8();
    if (block != Extension && block != Frame) break;
    bool isWanted = true;
    if (block == Extension) {
      const std::uint8_t kind = from.u8();
      isWanted = isOfGifPicture(kind, file.subspan(from.position()));
    } else {
      from.skip(8);  // where it stands
      skipColors(from, from.u8());
      from.skip(1);
    }
    skipPieces(from);
    if (isWanted) bare.append(file.subspan(start, from.position() - start));
  }
  bare.u8(End);
  return std::move(bare.bytes);
}

// ---- PNG and WebP: parts with a name and a length

static std::vector<std::uint8_t> pngWithoutNotes(Bytes file) {
  constexpr std::size_t SignatureSize = 8, AroundContent = 12;
  static constexpr std::string_view OfPicture = "tRNS gAMA cHRM sRGB iCCP cICP mDCV cLLI sBIT bKGD pHYs acTL fcTL fdAT";
  ByteWriter bare;
  bare.append(file.first(SignatureSize));
  for (std::size_t at = SignatureSize; file.size() - at >= AroundContent;) {
    std::size_t size = 0;
    for (const std::uint8_t byte : file.subspan(at, 4)) size = size << 8 | byte;
    const Bytes part = file.subspan(at, std::min(size + AroundContent, file.size() - at));
    const std::string_view name = asText(part.subspan(4, 4));
    const bool isNeeded = name.front() >= 'A' && name.front() <= 'Z';
    if (isNeeded || OfPicture.find(name) != OfPicture.npos) bare.append(part);
    if (name == "IEND") break;
    at += part.size();
  }
  return std::move(bare.bytes);
}

static std::vector<std::uint8_t> webpWithoutNotes(Bytes file) {
  constexpr std::size_t SizeAt = 4, HeadSize = 12, PartHead = 8;
  constexpr std::uint8_t HasNotes = 0x08 | 0x04;  // of cameras, of programs
  ByteWriter bare;
  bare.append(file.first(HeadSize));
  for (std::size_t at = HeadSize; file.size() - at >= PartHead;) {
    const std::size_t size = ByteReader(file, at + 4).u32();
    const Bytes part = file.subspan(at, std::min(PartHead + size + size % 2, file.size() - at));
    const std::string_view name = asText(part.first(4));
    const std::size_t to = bare.bytes.size();
    if (name != "EXIF" && name != "XMP ") bare.append(part);
    if (name == "VP8X" && part.size() > PartHead) bare.bytes[to + PartHead] &= std::uint8_t(~HasNotes);
    at += part.size();
  }
  bare.set(SizeAt, std::uint32_t(bare.bytes.size() - PartHead));
  return std::move(bare.bytes);
}

std::vector<std::uint8_t> withoutNotes(Bytes file) {
  const std::optional<PictureFormat> format = detectPictureFormat(file);
  if (format == PictureFormat::Jpeg) return withoutCameraNotes(file);
  if (format == PictureFormat::Gif) return gifWithoutNotes(file);
  if (format == PictureFormat::Png) return pngWithoutNotes(file);
  if (format == PictureFormat::Webp) return webpWithoutNotes(file);
  return {file.begin(), file.end()};
}

}  // namespace fv
