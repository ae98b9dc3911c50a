#include "platform/graphics/metafiles/metafile_records.h"

#include <algorithm>

#include "platform/files/code_page.h"

namespace fv {

namespace {

constexpr std::uint32_t PlaceableKey = 0x9AC6CDD7;
constexpr std::uint32_t EnhancedSignature = 0x464D4520;  // " EMF"
constexpr std::size_t PlaceableHeader = 22, WindowsHeader = 18, LeastEnhancedHeader = 88, EnhancedHeader = 108;
constexpr std::uint64_t LargestFile = 0x7FFFFFFF;

// Held to half of what 32 bits take, so that its width fits, whatever a damaged file says.
Rect readRect(ByteReader& reader) {
  const auto side = [&reader] { return std::clamp(reader.i32(), -0x3FFFFFFF, 0x3FFFFFFF); };
  return {side(), side(), side(), side()};
}

void putRect(ByteWriter& writer, const Rect& rect) {
  for (const int side : {rect.left, rect.top, rect.right, rect.bottom}) writer.i32(side);
}

// The exclusive or of the ten words before it.
std::uint16_t placeableChecksum(Bytes header) {
  std::uint16_t sum = 0;
  ByteReader reader(header);
  for (int i = 0; i < 10; ++i) sum ^= reader.u16();
  return sum;
}

// Length and type of the record that starts the bytes. None when it does not fit.
std::optional<MetafileRecord> recordAt(Bytes bytes, bool enhanced) {
  ByteReader reader(bytes);
  MetafileRecord record;
  std::uint64_t size = 0;
  if (enhanced) {
    record.type = reader.u32();
    size = reader.u32();
    if (size < 8 || size % 4 != 0) return std::nullopt;
  } else {
    size = std::uint64_t(reader.u32()) * 2;
    record.type = reader.u16();
    if (size < 6) return std::nullopt;
  }
  if (!reader.good() || size > bytes.size()) return std::nullopt;
  record.bytes = bytes.first(size);
  return record;
}

bool isLast(const MetafileRecord& record, bool enhanced) {
  return record.type == (enhanced ? std::uint32_t(Emr::Eof) : std::uint32_t(Wmf::Eof));
}

bool appendRecords(Metafile& metafile, Bytes bytes) {
  const bool enhanced = metafile.kind == MetafileKind::Enhanced;
  while (!bytes.empty()) {
    const std::optional<MetafileRecord> record = recordAt(bytes, enhanced);
    if (!record) return false;
    metafile.append(record->bytes);
    if (isLast(*record, enhanced)) return true;
    bytes = bytes.subspan(record->bytes.size());
  }
  return true;  // some programs leave the last record out
}

std::string readDescription(Bytes file, std::uint32_t characters, std::uint32_t offset) {
  ByteReader reader(file, offset);
  std::u32string text;
  for (std::uint32_t i = 0; i < characters && reader.left() >= 2; ++i) text.push_back(reader.u16());
  while (!text.empty() && text.back() == 0) text.pop_back();
  std::replace(text.begin(), text.end(), U'\0', U'\n');  // between the program and the title
  return utf8OfCharacters(text);
}

std::optional<Metafile> readEnhanced(Bytes file) {
  Metafile metafile;
  ByteReader reader(file);
  reader.skip(8);
  metafile.bounds = readRect(reader);
  metafile.frame = readRect(reader);
  reader.skip(16);
  metafile.handles = reader.u16();
  reader.skip(2);
  const std::uint32_t characters = reader.u32(), offset = reader.u32();
  reader.skip(4);
  metafile.device = {reader.i32(), reader.i32()};
  metafile.deviceMillimeters = {reader.i32(), reader.i32()};
  if (!reader.good() || !appendRecords(metafile, file)) return std::nullopt;
  if (offset != 0) metafile.description = readDescription(file, characters, offset);
  return metafile;
}

std::optional<Metafile> readWindows(Bytes file, MetafileKind kind) {
  Metafile metafile;
  metafile.kind = kind;
  if (kind == MetafileKind::Placeable) {
    ByteReader reader(file);
    reader.skip(6);
    metafile.bounds = {reader.i16(), reader.i16(), reader.i16(), reader.i16()};
    metafile.unitsPerInch = reader.u16();
    reader.skip(4);
    const std::uint16_t checksum = reader.u16();
    if (!reader.good() || checksum != placeableChecksum(file) || metafile.unitsPerInch == 0) return std::nullopt;
    file = file.subspan(PlaceableHeader);
  }
  ByteReader reader(file);
  reader.skip(2);
  const std::size_t header = std::size_t(reader.u16()) * 2;
  reader.skip(6);
  metafile.handles = reader.u16();
  if (!reader.good() || header != WindowsHeader || file.size() < header) return std::nullopt;
  if (!appendRecords(metafile, file.subspan(header))) return std::nullopt;
  return metafile;
}

std::vector<std::uint8_t> writeEnhanced(const Metafile& metafile) {
  ByteWriter description;
  for (const char32_t character : charactersOfUtf8(metafile.description)) {
    description.u16(character == '\n' ? 0 : character > 0xFFFF ? 0xFFFD : std::uint16_t(character));
  }
  if (!metafile.description.empty()) description.u32(0);  // both texts end with a zero
  const std::uint32_t characters = std::uint32_t(description.bytes.size() / 2);
  description.pad(4);

  Bytes records = metafile.records();
  std::uint32_t count = 0, colors = 0;
  bool ended = false;
  std::size_t position = 0;
  while (const std::optional<MetafileRecord> record = metafile.next(position)) {
    if (record->type == std::uint32_t(Emr::Header) && count == 0) {
      records = records.subspan(record->bytes.size());
      continue;
    }
    ++count;
    ended = isLast(*record, true);
    if (ended) colors = ByteReader(record->bytes, 8).u32();
  }
  ByteWriter writer;
  writer.u32(std::uint32_t(Emr::Header));
  writer.u32(std::uint32_t(EnhancedHeader + description.bytes.size()));
  putRect(writer, metafile.bounds);
  putRect(writer, metafile.frame);
  writer.u32(EnhancedSignature);
  writer.u32(0x10000);
  const std::size_t ending = ended ? 0 : 20;
  const std::uint64_t size = EnhancedHeader + description.bytes.size() + records.size() + ending;
  if (size > LargestFile) return {};
  writer.u32(std::uint32_t(size));
  writer.u32(count + 1 + (ended ? 0 : 1));
  writer.u16(metafile.handles);
  writer.u16(0);
  writer.u32(characters);
  writer.u32(characters == 0 ? 0 : std::uint32_t(EnhancedHeader));
  writer.u32(colors);
  for (const Size measure : {metafile.device, metafile.deviceMillimeters}) {
    writer.i32(measure.width);
    writer.i32(measure.height);
  }
  for (int i = 0; i < 3; ++i) writer.u32(0);  // no pixel format
  for (const int length : {metafile.deviceMillimeters.width, metafile.deviceMillimeters.height}) {
    writer.i32(int(std::min<std::int64_t>(std::int64_t(length) * 1000, INT32_MAX)));  // a damaged drawing may be vast
  }
  writer.append(description.bytes);
  writer.append(records);
  if (!ended) {
    for (const std::uint32_t value : {std::uint32_t(Emr::Eof), 20u, 0u, 16u, 20u}) writer.u32(value);
  }
  return std::move(writer.bytes);
}

std::vector<std::uint8_t> writeWindows(const Metafile& metafile) {
  std::uint32_t largest = 3;
  bool ended = false;
  std::size_t position = 0;
  while (const std::optional<MetafileRecord> record = metafile.next(position)) {
    largest = std::max(largest, std::uint32_t(record->bytes.size() / 2));
    ended = isLast(*record, false);
  }
  const std::size_t ending = ended ? 0 : 6;
  if (metafile.records().size() + WindowsHeader + ending > LargestFile) return {};
  ByteWriter writer;
  if (metafile.kind == MetafileKind::Placeable) {
    writer.u32(PlaceableKey);
    writer.u16(0);
    const Rect& bounds = metafile.bounds;
    for (const int side : {bounds.left, bounds.top, bounds.right, bounds.bottom}) {
      writer.i16(std::int16_t(std::clamp(side, -0x8000, 0x7FFF)));
    }
    writer.u16(std::uint16_t(metafile.unitsPerInch));
    writer.u32(0);
    writer.u16(placeableChecksum(writer.bytes));
  }
  writer.u16(1);
  writer.u16(std::uint16_t(WindowsHeader / 2));
  writer.u16(0x300);
  writer.u32(std::uint32_t((WindowsHeader + metafile.records().size() + ending) / 2));
  writer.u16(metafile.handles);
  writer.u32(largest);
  writer.u16(0);
  writer.append(metafile.records());
  if (!ended) {
    writer.u32(3);
    writer.u16(std::uint16_t(Wmf::Eof));
  }
  return std::move(writer.bytes);
}

}  // namespace

Size Metafile::physicalSize() const {
  if (kind == MetafileKind::Enhanced) return {frame.width(), frame.height()};
  if (kind == MetafileKind::Plain || unitsPerInch < 1) return {};
  const auto hundredths = [&](int units) { return int(std::abs(std::int64_t(units)) * 2540 / unitsPerInch); };
  return {hundredths(bounds.width()), hundredths(bounds.height())};
}

std::optional<MetafileRecord> Metafile::next(std::size_t& position) const {
  if (position >= records_.size()) return std::nullopt;
  const auto record = recordAt(Bytes(records_).subspan(position), kind == MetafileKind::Enhanced);
  if (record) position += record->bytes.size();
  return record;
}

void Metafile::append(Bytes record) {
  records_.insert(records_.end(), record.begin(), record.end());
  ++recordCount_;
}

void Metafile::append(Emr type, Bytes parameters) {
  ByteWriter writer;
  writer.u32(std::uint32_t(type));
  writer.u32(std::uint32_t((8 + parameters.size() + 3) / 4 * 4));
  writer.append(parameters);
  writer.pad(4);
  append(writer.bytes);
}

void Metafile::append(Wmf type, Bytes parameters) {
  ByteWriter writer;
  writer.u32(std::uint32_t((6 + parameters.size() + 1) / 2));
  writer.u16(std::uint16_t(type));
  writer.append(parameters);
  writer.pad(2);
  append(writer.bytes);
}

bool Metafile::holdsOnlyBitmaps() const {
  if (kind != MetafileKind::Enhanced) return false;
  bool found = false;
  std::size_t position = 0;
  while (const std::optional<MetafileRecord> record = next(position)) {
    const Emr type{record->type};
    const bool setsUp = (type >= Emr::SetWindowExtEx && type <= Emr::SetBkColor && type != Emr::SetPixelV) ||
                        type == Emr::Header || type == Emr::SaveDc || type == Emr::RestoreDc || type == Emr::GdiComment;
    if (!setsUp && type != Emr::StretchDibits) return false;
    found |= !setsUp;
  }
  return found;
}

std::optional<MetafileKind> detectMetafile(Bytes start) {
  ByteReader reader(start);
  const std::uint32_t first = reader.u32();
  if (first == PlaceableKey) return MetafileKind::Placeable;
  const std::uint32_t second = reader.u32();
  reader.seek(40);
  if (first == std::uint32_t(Emr::Header) && second >= LeastEnhancedHeader && reader.u32() == EnhancedSignature) {
    return MetafileKind::Enhanced;
  }
  // In memory or on disk, a header of nine words, one of two versions.
  const std::uint32_t version = second & 0xFFFF;
  if ((first == 0x90001 || first == 0x90002) && (version == 0x100 || version == 0x300)) return MetafileKind::Plain;
  return std::nullopt;
}

std::optional<Metafile> readMetafile(Bytes file) {
  const std::optional<MetafileKind> kind = detectMetafile(file);
  if (!kind) return std::nullopt;
  return *kind == MetafileKind::Enhanced ? readEnhanced(file) : readWindows(file, *kind);
}

std::vector<std::uint8_t> writeMetafile(const Metafile& metafile) {
  return metafile.kind == MetafileKind::Enhanced ? writeEnhanced(metafile) : writeWindows(metafile);
}

}  // namespace fv
