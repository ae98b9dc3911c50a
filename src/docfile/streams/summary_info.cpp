#include "docfile/streams/summary_info.h"

#include <algorithm>
#include <charconv>
#include <chrono>

#include "docfile/file_hooks.h"
#include "docfile/files/file_probe.h"
#include "docfile/records/element_names.h"
#include "model/publication.h"
#include "platform/files/bytes.h"
#include "platform/files/clock.h"
#include "platform/files/folders.h"
#include "shared/record_layout.h"
#include "shared/settings.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

namespace {

constexpr std::size_t HeadSize = 28, SectionAt = 48;
constexpr std::size_t BitmapHeadSize = 14;  // stands in a bitmap's file but not in the property
constexpr std::array<std::uint8_t, 16> SummaryFormat = {0xE0, 0x85, 0x9F, 0xF2, 0xF9, 0x4F, 0x68, 0x10,
                                                        0xAB, 0x91, 0x08, 0x00, 0x2B, 0x27, 0xB3, 0xD9};
constexpr std::uint32_t TypeNumber = 3, TypeText = 30, TypeTime = 64, TypePicture = 71;
constexpr std::uint32_t DeviceIndependentBitmap = 8;

struct Property {
  std::uint32_t id;
  std::uint32_t field;
  std::variant<std::optional<std::string> SummaryInfo::*, FileTime SummaryInfo::*, std::int32_t SummaryInfo::*,
               std::vector<std::uint8_t> SummaryInfo::*>
      member;
};
// In the order in which they are written.
const Property Properties[] = {
    {2, SummaryFields::Title, &SummaryInfo::title},
    {3, SummaryFields::Subject, &SummaryInfo::subject},
    {4, SummaryFields::Author, &SummaryInfo::author},
    {5, SummaryFields::Keywords, &SummaryInfo::keywords},
    {6, SummaryFields::Comments, &SummaryInfo::comments},
    {7, SummaryFields::Template, &SummaryInfo::templateName},
    {8, SummaryFields::LastAuthor, &SummaryInfo::lastAuthor},
    {9, SummaryFields::Revision, &SummaryInfo::revision},
    {12, SummaryFields::Created, &SummaryInfo::created},
    {11, SummaryFields::LastPrinted, &SummaryInfo::lastPrinted},
    {13, SummaryFields::LastSaved, &SummaryInfo::lastSaved},
    {14, SummaryFields::PageCount, &SummaryInfo::pageCount},
    {18, SummaryFields::Application, &SummaryInfo::application},
    {17, SummaryFields::Preview, &SummaryInfo::preview},
};

std::size_t padded(std::size_t size) { return (size + 3) / 4 * 4; }

// ---- Values

void put(ByteWriter& to, const std::optional<std::string>& text) {
  if (!text || text->empty()) return;
  const std::string letters = latinOfUtf8(*text);
  to.u32(TypeText);
  to.u32(std::uint32_t(letters.size() + 1));
  to.appendWithZero(letters);
}
void put(ByteWriter& to, FileTime time) {
  if (time == 0) return;
  to.u32(TypeTime);
  to.put(time);
}
void put(ByteWriter& to, std::int32_t number) {
  if (number == 0) return;
  to.u32(TypeNumber);
  to.u32(std::uint32_t(number));
}
void put(ByteWriter& to, const std::vector<std::uint8_t>& bitmapFile) {
  if (bitmapFile.size() <= BitmapHeadSize) return;
  const Bytes bitmap = Bytes(bitmapFile).subspan(BitmapHeadSize);
  to.u32(TypePicture);
  to.u32(std::uint32_t(padded(bitmap.size() + 8)));
  to.u32(0xFFFFFFFF);  // a clipboard format of the system follows
  to.u32(DeviceIndependentBitmap);
  to.append(bitmap);
}

void take(ByteReader& from, std::optional<std::string>& text) {
  text = stored::loadText(from.take(std::min<std::size_t>(from.u32(), from.left())));
}
void take(ByteReader& from, FileTime& time) { time = from.get<std::uint64_t>(); }
void take(ByteReader& from, std::int32_t& number) { number = from.i32(); }
void take(ByteReader& from, std::vector<std::uint8_t>& bitmapFile) {
  const std::size_t told = from.u32();
  from.skip(8);
  Bytes bitmap = from.take(std::min(told - std::min<std::size_t>(told, 8), from.left()));
  bitmapFile.clear();
  if (bitmap.size() >= 2 && bitmap[0] == 'B' && bitmap[1] == 'M') {
    bitmapFile.assign(bitmap.begin(), bitmap.end());
    return;
  }
  constexpr std::size_t InfoSize = 40;
  if (bitmap.size() < InfoSize) return;
  ByteReader info(bitmap);
  const std::size_t infoSize = info.u32();
  info.seek(14);
  const int bits = info.u16();
  const std::uint32_t compression = info.u32();
  info.seek(32);
  std::size_t colors = info.u32();
  if (colors == 0 && bits <= 8) colors = std::size_t(1) << bits;
  constexpr std::uint32_t BitFields = 3;
  const std::size_t masks = compression == BitFields && infoSize == InfoSize ? 12 : 0;
  ByteWriter to;
  to.u16('B' | 'M' << 8);
  to.u32(std::uint32_t(BitmapHeadSize + bitmap.size()));
  to.u32(0);
  to.u32(std::uint32_t(BitmapHeadSize + infoSize + masks + std::min<std::size_t>(colors, 256) * 4));
  to.append(bitmap);
  bitmapFile = std::move(to.bytes);
}

std::string userName() { return ReadSetting(LoadStringRes(StringId::RegistrationSection), "Name", accountName()); }

}  // namespace

// The local time as if it were universal.
constexpr std::chrono::sys_days FileEpoch = std::chrono::year(1601) / 1 / 1;
constexpr std::int64_t TicksPerSecond = 10000000;

FileTime fileTimeNow() {
  using namespace std::chrono;
  const LocalTime now = localTime();
  const sys_days day = year(now.year) / now.month / now.day;
  const seconds time = day - FileEpoch + hours(now.hour) + minutes(now.minute) + seconds(now.second);
  return FileTime(time.count() * TicksPerSecond);
}

LocalTime timeOfFile(FileTime time) {
  using namespace std::chrono;
  const sys_seconds moment = FileEpoch + seconds(std::int64_t(time) / TicksPerSecond);
  const sys_days day = floor<days>(moment);
  const year_month_day date(day);
  const hh_mm_ss clock(moment - day);
  return {int(date.year()),
          int(unsigned(date.month())),
          int(unsigned(date.day())),
          int(clock.hours().count()),
          int(clock.minutes().count()),
          int(clock.seconds().count()),
          int(weekday(day).c_encoding())};
}

FileError ReadSummaryInfo(const Storage& root, SummaryInfo& info, std::uint32_t fields) {
  std::vector<std::uint8_t> bytes;
  const FileError error = readElement(root, ElementId::SummaryInformation, bytes);
  if (error != FileError::None) return error;
  ByteReader head(bytes, HeadSize - 4);
  if (head.u32() != 1) return FileError::Damaged;
  head.skip(SummaryFormat.size());
  const std::size_t section = head.u32();
  if (section >= bytes.size()) return FileError::Damaged;
  ByteReader list(bytes, section + 4);
  for (std::size_t count = std::min<std::size_t>(list.u32(), list.left() / 8); count > 0; --count) {
    const std::uint32_t id = list.u32(), offset = list.u32();
    const auto property = std::ranges::find(Properties, id, &Property::id);
    if (property == std::end(Properties) || !(fields & property->field)) continue;
    if (section + offset + 8 > bytes.size()) continue;
    ByteReader value(bytes, section + offset + 4);  // behind the type
    std::visit([&](auto member) { take(value, info.*member); }, property->member);
  }
  return FileError::None;
}

FileError writeSummary(Storage& root, const SummaryInfo& info) {
  ByteWriter values;
  std::vector<std::pair<std::uint32_t, std::size_t>> offsets;
  for (const Property& property : Properties) {
    const std::size_t offset = values.bytes.size();
    std::visit([&](auto member) { put(values, info.*member); }, property.member);
    if (values.bytes.size() == offset) continue;
    offsets.emplace_back(property.id, offset);
    values.bytes.resize(padded(values.bytes.size()));
  }
  const std::size_t start = 8 + offsets.size() * 8;
  ByteWriter to;
  to.u16(0xFFFE);
  to.u16(0);
  to.u32(0x00020004);  // the kind of system, as other programs expect it
  to.bytes.resize(HeadSize - 4);
  to.u32(1);
  to.append(SummaryFormat);
  to.u32(SectionAt);
  to.u32(std::uint32_t(start + values.bytes.size()));
  to.u32(std::uint32_t(offsets.size()));
  for (const auto& [id, offset] : offsets) {
    to.u32(id);
    to.u32(std::uint32_t(start + offset));
  }
  to.append(values.bytes);
  return writeElement(root, ElementId::SummaryInformation, to.bytes);
}

static std::string nextRevision(const std::optional<std::string>& before, bool reset) {
  if (reset) return "0";
  if (!before) return "1";
  constexpr std::uint32_t Last = 0xFFFFFF9F;
  std::uint32_t number = 0;
  std::from_chars(before->data(), before->data() + before->size(), number);
  return std::to_string(number < Last ? number + 1 : number);
}

FileError WriteSummaryInfo(Publication& publication, std::uint32_t fields, const SummaryChange& change) {
  Storage& root = workingStorages(publication).root;
  if (!root) return FileError::Closed;
  SummaryInfo info;
  // A record that is missing or damaged is no reason to keep the user from saving.
  const bool fresh = (fields & SummaryFields::Fresh) || ReadSummaryInfo(root, info) != FileError::None;
  if (fresh) {
    info = SummaryInfo();
    info.pageCount = 1;
    info.created = fileTimeNow();
    info.application = std::string(LoadStringRes(StringId::ApplicationName));
    info.author = userName();
    info.revision = "0";
  }
  const auto changes = [fields](std::uint32_t field) { return (fields & field) != 0; };
  if (changes(SummaryFields::LastSaved)) info.lastSaved = fileTimeNow();
  if (changes(SummaryFields::Preview)) {
    // As long as nobody makes one the old one says more than none.
    if (std::vector<std::uint8_t> preview = fileHooks().pagePreview(); !preview.empty()) info.preview = preview;
  }
  if (changes(SummaryFields::NoPreview)) info.preview.clear();
  if (changes(SummaryFields::PageCount)) info.pageCount = publication.pages.pageCount();
  if (changes(SummaryFields::Title)) info.title = change.title;
  if (changes(SummaryFields::Author)) info.author = userName();
  if (changes(SummaryFields::LastAuthor)) info.lastAuthor = userName();
  if (changes(SummaryFields::LastPrinted)) info.lastPrinted = change.lastPrinted;
  if (changes(SummaryFields::Revision)) {
    info.revision = nextRevision(info.revision, changes(SummaryFields::ResetRevision));
  }
  return writeSummary(root, info);
}

std::vector<std::uint8_t> ExtractPublicationPreview(const std::string& path) {
  ProbedFile file;
  if (ProbePublicationFile(path, ProbeFlags::Silent, file) != OpenFailure::None) return {};
  SummaryInfo info;
  if (file.root) {
    ReadSummaryInfo(file.root, info, SummaryFields::Preview);
    return info.preview;
  }
  const std::uint64_t size = fileSize(file.flat), start = file.header.previewOffset;
  if (start == 0 || start >= size) return {};
  info.preview.resize(std::min<std::uint64_t>(file.header.previewLength, size - start));
  std::size_t count = 0;
  if (readFileAt(file.flat, start, info.preview, count) != FileError::None) return {};
  info.preview.resize(count);
  return info.preview;
}

}  // namespace fv
