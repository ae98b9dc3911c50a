#include "docfile/addresses/address_list_files.h"

#include <algorithm>
#include <utility>

#include "platform/files/code_page.h"
#include "platform/files/files.h"
#include "platform/files/folders.h"
#include "shared/file_io.h"
#include "shared/paths.h"
#include "shared/progress_meter.h"
#include "shared/session.h"
#include "shared/settings.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

namespace {

std::string shortened(std::string text, bool& isWhole) {
  if (text.size() <= AddressList::LongestValue) return text;
  std::u32string letters = charactersOfUtf8(text);
  if (letters.size() <= AddressList::LongestValue) return text;
  isWhole = false;
  letters.resize(AddressList::LongestValue);
  return utf8OfCharacters(letters);
}

// As large as the longest list of the longest values, with room to spare.
std::optional<std::string> contentOf(const std::string& path, std::optional<FileStamp>& stamp) {
  constexpr std::uint64_t Most = 256 << 20;
  constexpr std::string_view Utf8Mark = "\xEF\xBB\xBF";
  File file;
  if (openFile(path, FileAccess::Read, file) != FileError::None || fileSize(file) > Most) return std::nullopt;
  stamp = stampOfOpenFile(file);
  std::vector<std::uint8_t> bytes(fileSize(file));
  std::size_t count = 0;
  if (readFile(file, bytes, count) != FileError::None) return std::nullopt;
  std::string text(bytes.begin(), bytes.begin() + std::ptrdiff_t(count));
  if (text.find('\0') != text.npos) return std::nullopt;  // no text but a spreadsheet, say, which saving would spoil
  if (!isUtf8(text)) return utf8OfLatin(text);
  if (text.starts_with(Utf8Mark)) text.erase(0, Utf8Mark.size());
  return text;
}

}  // namespace

// ---- Lines

void AddressLines::passLineEnd() {
  if (text_.starts_with("\r\n")) text_.remove_prefix(1);
  if (!text_.empty()) text_.remove_prefix(1);
}

std::string AddressLines::value(bool& severalLines, bool& isWhole) {
  std::string value;
  severalLines = false;
  if (!text_.starts_with('"')) {
    const char ends[] = {separator_, '\r', '\n'};
    value = text_.substr(0, text_.find_first_of({ends, std::size(ends)}));
    text_.remove_prefix(value.size());
    return value;
  }
  text_.remove_prefix(1);
  bool ended = false;
  while (!text_.empty()) {
    if (text_.starts_with('"')) {
      text_.remove_prefix(1);
      ended = !text_.starts_with('"');
      if (ended) break;
    } else if (atLineEnd()) {
      passLineEnd();
      value += '\n';
      severalLines = true;
      continue;
    }
    const std::size_t end = std::min(text_.find_first_of("\"\r\n", 1), text_.size());
    value += text_.substr(0, end);
    text_.remove_prefix(end);
  }
  isWhole = isWhole && ended;  // else all further addresses stand in this value
  for (; !atLineEnd() && text_.front() != separator_; text_.remove_prefix(1)) {
    isWhole = isWhole && text_.front() == ' ';
  }
  return value;
}

bool AddressLines::next(AddressLine& line, std::size_t mostValues) {
  line = {};
  while (!text_.empty() && atLineEnd()) passLineEnd();
  if (text_.empty()) return false;
  line.columns = 1;
  while (!atLineEnd()) {
    bool severalLines;
    std::string text = value(severalLines, line.isWhole);
    if (line.values.size() < mostValues) {
      if (severalLines) line.severalLines.insert(line.values.size());
      line.values.push_back(shortened(std::move(text), line.isWhole));
    } else if (!text.empty()) {
      line.isWhole = false;
    }
    if (atLineEnd()) break;
    text_.remove_prefix(1);  // a separator at the very end begins no value
    ++line.columns;
  }
  passLineEnd();
  return true;
}

// ---- Reading

// How well a separator cuts the first lines: any that makes several columns of the very first one fits better than all
// that make none, then counts how many lines have as many. Within a value a blank follows: "Oslo; Norway".
struct SeparatorFit {
  bool partsFirstLine = false;
  int alikeLines = 0;
  bool hasNoBlankBehind = false;
  auto operator<=>(const SeparatorFit&) const = default;
};
static SeparatorFit fitOf(std::string_view text, char separator) {
  constexpr int Enough = 20;
  constexpr std::size_t AnyNumber = std::size_t(-1);
  AddressLines lines(text, separator);
  AddressLine first, line;
  lines.next(first, AnyNumber);
  SeparatorFit fit{.partsFirstLine = first.columns > 1 && first.isWhole};  // else it stands within quotes
  for (int i = 1; i < Enough && lines.next(line, AnyNumber); ++i)
    fit.alikeLines += isBlankRecord(line.values) || (line.isWhole && line.columns == first.columns);
  fit.hasNoBlankBehind = std::ranges::none_of(first.values, [](const auto& value) { return value.starts_with(' '); });
  return fit;
}

static std::string signBetweenQuotes(std::string_view line) {
  bool inQuotes = false;
  for (const char letter : line.starts_with('"') ? line : std::string_view()) {
    if (letter == '"') {
      inQuotes = !inQuotes;
    } else if (!inQuotes) {
      return letter == '\r' || letter == '\n' ? std::string() : std::string(1, letter);
    }
  }
  return {};
}

// Spreadsheets write what their country is used to, and this program what the user has chosen.
static char separatorOf(std::string_view text, char wanted) {
  const auto fit = [text](char separator) { return fitOf(text, separator); };
  if (wanted != ',' && fit(wanted).partsFirstLine) return wanted;
  text.remove_prefix(std::min(text.find_first_not_of("\r\n"), text.size()));
  const std::string usual = "\t;,";  // commas last: "Name, First Name;Town"
  const char best = std::ranges::max(usual + signBetweenQuotes(text), {}, fit);
  return fit(best).partsFirstLine
             ? best
             : std::ranges::max(std::string_view(",;\t"), {}, fit);  // "Lee, Ann" in a single column
}

std::optional<AddressFile> readAddressFile(const std::string& path, AddressFormat format) {
  AddressFile file;
  const std::optional<std::string> text = contentOf(path, file.stamp);
  if (!text) return std::nullopt;
  file.separator = separatorOf(*text, format.separator);
  AddressLine names;
  constexpr std::size_t MostFields = 32767;
  AddressLines lines(*text, file.separator);
  if (!lines.next(names, MostFields)) return std::nullopt;
  file.fields = names.values;
  file.isWhole = names.isWhole;
  if (!format.namesFirst) {
    for (std::size_t i = 0; i < file.fields.size(); ++i)
      file.fields[i] = formatText(StringId::FieldNumbered, {int(i) + 1});
    lines = AddressLines(*text, file.separator);
  }
  if (file.fields.size() == 1) file.separator = format.separator;  // it parts nothing
  const ProgressScope progress(StringId::LoadingAddressList);
  for (AddressLine line; lines.next(line, file.fields.size());) {
    if (line.isWhole && isBlankRecord(line.values)) continue;  // spreadsheets end with such lines
    file.isWhole = file.isWhole && line.isWhole && file.records.size() < AddressList::MostRecords;
    if (file.records.size() == AddressList::MostRecords) break;
    line.values.resize(file.fields.size());
    file.records.push_back(std::move(line));
  }
  return file;
}

namespace {

bool isAddressLine(const AddressList& list, std::size_t field) {
  return field < list.fields.size() && list.fields[field].find("Address Line") != std::string::npos;
}

// Each line into a field of its own, the last of which takes all that are left.
void spreadLines(std::vector<std::string>& values, const AddressList& list, std::size_t field, std::string text) {
  while (isAddressLine(list, field + 1)) {
    const std::size_t end = text.find('\n');
    values[field++] = text.substr(0, end);
    text.erase(0, end == text.npos ? text.size() : end + 1);
    if (text.empty()) return;
  }
  std::ranges::replace(text, '\n', ' ');
  values[field] = std::move(text);
}

}  // namespace

void importAddresses(AddressList& into, const AddressFile& from, std::span<const int> sources) {
  for (const AddressLine& line : from.records) {
    if (!InsertRecord(into, into.records.size())) return;
    std::vector<std::string>& values = into.records.back();
    for (std::size_t field = 0; field < std::min(values.size(), sources.size()); ++field) {
      const std::size_t source = std::size_t(sources[field]);
      if (sources[field] < 0 || source >= line.values.size() || line.values[source].empty()) continue;
      std::string text = line.values[source];
      if (line.severalLines.contains(source) && isAddressLine(into, field) && isAddressLine(into, field + 1)) {
        spreadLines(values, into, field, std::move(text));
      } else {
        std::ranges::replace(text, '\n', ' ');
        values[field] = std::move(text);
      }
    }
  }
}

namespace {
struct UsersList {
  bool opened = false;
  AddressList list;
};
}  // namespace

AddressList& usersAddressList() {
  UsersList& users = session().part<UsersList>();
  if (!std::exchange(users.opened, true)) OpenLastAddressList(users.list);
  return users.list;
}

static constexpr std::string_view General = "General", LastList = "LastUserAddressList";

bool hasUsersAddressList() {
  const UsersList& users = session().part<UsersList>();
  return !(users.opened ? users.list.file : ReadSetting(General, LastList)).empty();
}

// The next start opens it again.
static void rememberUsersFile(const AddressList& list) {
  if (&list == &usersAddressList()) WriteSetting(General, LastList, list.file);
}

bool OpenAddressList(AddressList& list, const std::string& path, AddressFormat format) {
  std::optional<AddressFile> file = readAddressFile(path, format);
  if (!file) return false;
  list = {.file = path,
          .separator = file->separator,
          .fields = std::move(file->fields),
          .isPartOfFile = !file->isWhole,
          .stamp = file->stamp};
  list.records.reserve(file->records.size());
  for (AddressLine& line : file->records) list.records.push_back(std::move(line.values));
  rememberUsersFile(list);
  return true;
}

AddressList usualAddressList() {
  AddressList list;
  const std::string usual = joinPath(ProgramFolder(), ReadSetting(General, "DefaultAddressList"));
  if (std::optional<AddressFile> file = readAddressFile(usual)) list.fields = std::move(file->fields);
  return list;
}

void OpenLastAddressList(AddressList& list) {
  const std::string last = ReadSetting(General, LastList);
  if (last.empty() || !OpenAddressList(list, last)) list = usualAddressList();
}

// ---- Writing

// Another program has written its file.
static bool changedOutside(const AddressList& list) {
  const std::optional<FileStamp> stamp = fileStamp(list.file);
  return list.stamp && stamp && stamp != list.stamp;
}

void takeOutsideChanges(AddressList& list) {
  if (!list.isChanged && changedOutside(list)) OpenAddressList(list, std::string(list.file));
}

bool isSameFile(const std::string& a, const std::string& b) {
  const std::optional<FileStamp> first = fileStamp(a), second = fileStamp(b);
  return first && second && first->device == second->device && first->number == second->number;
}

FileError SaveAddressListFile(AddressList& list, const std::string& path) {
  if ((list.isPartOfFile || changedOutside(list)) && isSameFile(path, list.file)) return FileError::Exists;
  std::string text;
  const auto write = [&](const std::vector<std::string>& values) {
    for (std::size_t i = 0; i < values.size(); ++i) {
      if (i > 0) text += list.separator;
      text += '"';
      for (const char letter : values[i]) text.append(letter == '"' ? 2 : 1, letter);
      text += '"';
    }
    text += "\r\n";
  };
  write(list.fields);
  for (const std::vector<std::string>& record : list.records) write(record);
  const FileError error = retryWhenFull([&] { return replaceWholeFile(path, asBytes(text)); });
  if (error != FileError::None) return error;
  list.file = path;
  list.stamp = fileStamp(path);
  list.isPartOfFile = list.isChanged = false;
  rememberUsersFile(list);
  return error;
}

}  // namespace fv
