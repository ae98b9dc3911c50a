#include "platform/files/zip_files.h"

#include <zlib.h>

#include <algorithm>

namespace fv {

namespace {

constexpr std::uint32_t LocalMark = 0x04034B50, EntryMark = 0x02014B50, EndMark = 0x06054B50;
constexpr std::size_t LocalHead = 30, EndSize = 22;
constexpr std::uint16_t Stored = 0, Deflated = 8;
constexpr std::uint32_t LongestText = 16 << 20;

// Of the list at the end of the file.
struct Entry {
  std::uint16_t madeBy = 0, needs = 0, flags = 0, method = 0, time = 0, date = 0;
  std::uint32_t checksum = 0, packedSize = 0, size = 0;
  std::uint16_t disk = 0, kind = 0;
  std::uint32_t attributes = 0, offset = 0;
  Bytes name, extra, comment;
};

Entry readEntry(ByteReader& from) {
  Entry entry;
  if (from.u32() != EntryMark) from.skip(from.left() + 1);  // damaged
  for (std::uint16_t* field : {&entry.madeBy, &entry.needs, &entry.flags, &entry.method, &entry.time, &entry.date})
    *field = from.u16();
  for (std::uint32_t* field : {&entry.checksum, &entry.packedSize, &entry.size}) *field = from.u32();
  const std::size_t name = from.u16(), extra = from.u16(), comment = from.u16();
  entry.disk = from.u16();
  entry.kind = from.u16();
  entry.attributes = from.u32();
  entry.offset = from.u32();
  entry.name = from.take(name);
  entry.extra = from.take(extra);
  entry.comment = from.take(comment);
  return entry;
}

void writeEntry(ByteWriter& to, const Entry& entry) {
  to.u32(EntryMark);
  for (const std::uint16_t field : {entry.madeBy, entry.needs, entry.flags, entry.method, entry.time, entry.date})
    to.u16(field);
  for (const std::uint32_t field : {entry.checksum, entry.packedSize, entry.size}) to.u32(field);
  for (const Bytes part : {entry.name, entry.extra, entry.comment}) to.u16(std::uint16_t(part.size()));
  to.u16(entry.disk);
  to.u16(entry.kind);
  to.u32(entry.attributes);
  to.u32(entry.offset);
  for (const Bytes part : {entry.name, entry.extra, entry.comment}) to.append(part);
}

std::optional<std::string> unpacked(Bytes packed, const Entry& entry) {
  if (entry.size > LongestText) return std::nullopt;
  if (entry.method == Stored) return std::string(packed.begin(), packed.end());
  std::string text(entry.size, '\0');
  z_stream stream{};
  if (entry.method != Deflated || inflateInit2(&stream, -MAX_WBITS) != Z_OK) return std::nullopt;
  stream.next_in = const_cast<Bytef*>(packed.data());
  stream.avail_in = uInt(packed.size());
  stream.next_out = reinterpret_cast<Bytef*>(text.data());
  stream.avail_out = uInt(text.size());
  const int result = inflate(&stream, Z_FINISH);
  inflateEnd(&stream);
  return result == Z_STREAM_END && stream.total_out == entry.size ? std::optional(std::move(text)) : std::nullopt;
}

std::optional<std::string> textOf(Bytes file, const Entry& entry) {
  ByteReader from(file, entry.offset);
  if (from.u32() != LocalMark) return std::nullopt;
  from.skip(LocalHead - 8);
  const std::size_t name = from.u16(), extra = from.u16();
  from.skip(name + extra);
  const Bytes packed = from.take(entry.packedSize);
  return from.good() ? unpacked(packed, entry) : std::nullopt;
}

// As it is, behind all others: readers go by the list.
void appendText(ByteWriter& to, Entry& entry, const std::string& text) {
  constexpr std::uint16_t SizesBehind = 0x8;
  const Bytes bytes(reinterpret_cast<const std::uint8_t*>(text.data()), text.size());
  entry.flags &= std::uint16_t(~SizesBehind);
  entry.method = Stored;
  entry.checksum = std::uint32_t(crc32(0, bytes.data(), uInt(bytes.size())));
  entry.packedSize = entry.size = std::uint32_t(bytes.size());
  entry.offset = std::uint32_t(to.bytes.size());
  entry.extra = {};
  to.u32(LocalMark);
  for (const std::uint16_t field : {entry.needs, entry.flags, entry.method, entry.time, entry.date}) to.u16(field);
  for (const std::uint32_t field : {entry.checksum, entry.packedSize, entry.size}) to.u32(field);
  to.u16(std::uint16_t(entry.name.size()));
  to.u16(0);
  to.append(entry.name);
  to.append(bytes);
}

}  // namespace

std::optional<std::vector<std::uint8_t>> changeZipEntry(Bytes file, std::string_view name,
                                                        const std::function<void(std::string& text)>& change) {
  if (file.size() < EndSize) return std::nullopt;
  ByteReader end(file, file.size() - EndSize);  // without a comment, as office programs write it
  if (end.u32() != EndMark) return std::nullopt;
  end.skip(6);
  const std::uint16_t count = end.u16();
  end.skip(4);
  const std::size_t list = end.u32();

  ByteReader from(file, list);
  std::vector<Entry> entries;
  for (int i = 0; i < count && from.good(); ++i) entries.push_back(readEntry(from));
  const auto found = std::ranges::find_if(entries, [&](const Entry& entry) {
    return std::ranges::equal(entry.name, name, {}, [](std::uint8_t byte) { return char(byte); });
  });
  std::optional<std::string> text = from.good() && found != entries.end() ? textOf(file, *found) : std::nullopt;
  if (!text) return std::nullopt;
  change(*text);

  ByteWriter to;
  to.append(file.first(list));
  appendText(to, *found, *text);
  const std::size_t newList = to.bytes.size();
  for (const Entry& entry : entries) writeEntry(to, entry);
  const std::size_t size = to.bytes.size() - newList;
  to.u32(EndMark);
  for (const std::uint16_t field : {std::uint16_t(0), std::uint16_t(0), count, count}) to.u16(field);
  to.u32(std::uint32_t(size));
  to.u32(std::uint32_t(newList));
  to.u16(0);
  return std::move(to.bytes);
}

}  // namespace fv
