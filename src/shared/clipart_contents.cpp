#include "shared/clipart_contents.h"

#include <utility>

#include "shared/strings.h"

namespace fv {

namespace {

constexpr std::uint32_t Magic = 0x000A5AFE;
constexpr std::uint8_t LongText = 0xFF;  // two bytes of length follow
constexpr std::size_t LargestDrawing = 16 << 20;

void putText(ByteWriter& writer, std::string_view text) {
  text = text.substr(0, 0xFFFE);
  if (text.size() < LongText) {
    writer.u8(std::uint8_t(text.size()));
  } else {
    writer.u8(LongText);
    writer.u16(std::uint16_t(text.size()));
  }
  writer.append(asBytes(text));
}

std::string getText(ByteReader& reader) {
  std::size_t length = reader.u8();
  if (length == LongText) length = reader.u16();
  const Bytes bytes = reader.take(length);
  const std::string_view text = asText(bytes);
  return isUtf8(text) ? std::string(text) : utf8OfLatin(text);
}

}  // namespace

std::vector<std::uint8_t> writeClipartContents(const ClipartContents& contents) {
  ByteWriter writer;
  writer.u32(Magic);
  putText(writer, contents.gallery);
  putText(writer, contents.category);
  const bool whole = !contents.drawing.empty() && contents.drawing.size() <= LargestDrawing;
  putText(writer, whole ? contents.picture : std::string());
  if (whole && !contents.picture.empty()) {
    writer.u32(std::uint32_t(contents.drawing.size()));
    writer.append(contents.drawing);
  }
  return std::move(writer.bytes);
}

std::optional<ClipartContents> readClipartContents(Bytes bytes) {
  ByteReader reader(bytes);
  if (reader.u32() != Magic) return std::nullopt;
  ClipartContents contents;
  contents.gallery = getText(reader);
  contents.category = getText(reader);
  contents.picture = getText(reader);
  if (!contents.picture.empty()) {
    const Bytes drawing = reader.take(reader.u32());
    if (drawing.size() > LargestDrawing) return std::nullopt;
    contents.drawing.assign(drawing.begin(), drawing.end());
  }
  return reader.good() ? std::optional(std::move(contents)) : std::nullopt;
}

}  // namespace fv
