#include "docfile/addresses/address_list_files.h"

#include <algorithm>
#include <utility>

#include "platform/files/code_page.h"
#include "platform/files/files.h"
#include "shared/paths.h"
#include "shared/progress_meter.h"
#include "shared/session.h"
#include "shared/settings.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

namespace {

constexpr std::string_view Utf8Mark = "\xEF\xBB\xBF";

std::string shortened(std::string text) {
  if (text.size() <= AddressList::LongestValue) return text;
  std::u32string letters = charactersOfUtf8(text);
  letters.resize(std::min(letters.size(), AddressList::LongestValue));
  return utf8OfCharacters(letters);
}

bool isInCodePage(const std::string& text) {
  return std::ranges::all_of(charactersOfUtf8(text),
                             [](char32_t character) { return codeOfCharacter(character).has_value(); });
}

template <class Change>
void forEachText(AddressList& list, const Change& change) {
  for (std::string& name : list.fields) change(name);
  for (std::vector<std::string>& record : list.records) std::ranges::for_each(record, change);
}

// As large as the longest list of the longest values, with room to spare.
std::optional<std::string> contentOf(const std::string& path) {
  constexpr std::uint64_t Most = 256 << 20;
  File file;
  if (openFile(path, FileAccess::Read, file) != FileError::None || fileSize(file) > Most) return std::nullopt;
  std::vector<std::uint8_t> bytes(fileSize(file));
  std::size_t count = 0;
  if (readFile(file, bytes, count) != FileError::None) return std::nullopt;
  std::string text(bytes.begin(), bytes.begin() + std::ptrdiff_t(count));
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

std::string AddressLines::value(bool& severalLines) {
  std::string value;
  severalLines = false;
  if (!text_.starts_with('"')) {
    while (!atLineEnd() && text_.front() != separator_) {
      value += text_.front();
      text_.remove_prefix(1);
    }
    return value;
  }
  text_.remove_prefix(1);
  while (!text_.empty()) {
    if (text_.starts_with('"')) {
      text_.remove_prefix(1);
      if (!text_.starts_with('"')) break;
    } else if (atLineEnd()) {
      passLineEnd();
      value += '\n';
      severalLines = true;
      continue;
    }
    value += text_.front();
    text_.remove_prefix(1);
  }
  while (!atLineEnd() && text_.front() != separator_) text_.remove_prefix(1);  // behind the quotes
  return value;
}

bool AddressLines::next(AddressLine& line, std::size_t mostValues) {
  line = {};
  while (!text_.empty() && atLineEnd()) passLineEnd();
  if (text_.empty()) return false;
  while (!atLineEnd()) {
    bool severalLines;
    std::string text = value(severalLines);
    if (line.values.size() < mostValues) {
      if (severalLines) line.severalLines.insert(line.values.size());
      line.values.push_back(shortened(std::move(text)));
    }
    if (!atLineEnd()) text_.remove_prefix(1);  // a separator at the very end begins no value
  }
  passLineEnd();
  return true;
}

// ---- Reading

std::optional<AddressFile> readAddressFile(const std::string& path, char separator, bool namesFirst) {
  const std::optional<std::string> text = contentOf(path);
  AddressLine names;
  constexpr std::size_t MostFields = 32767;
  if (!text || !AddressLines(*text, separator).next(names, MostFields)) return std::nullopt;
  AddressFile file{.fields = names.values, .records = {}};
  if (!namesFirst) {
    for (std::size_t i = 0; i < file.fields.size(); ++i)
      file.fields[i] = formatText(StringId::FieldNumbered, {int(i) + 1});
  }
  const ProgressScope progress(StringId::LoadingAddressList);
  AddressLines lines(*text, separator);
  if (namesFirst) lines.next(names, MostFields);
  for (AddressLine line; file.records.size() < AddressList::MostRecords && lines.next(line, file.fields.size());) {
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

// The next start opens it again.
static void rememberUsersFile(const AddressList& list) {
  if (&list == &usersAddressList()) WriteSetting("General", "LastUserAddressList", list.file);
}

bool OpenAddressList(AddressList& list, const std::string& path) {
  list = AddressList();
  std::optional<AddressFile> file = readAddressFile(path, ',', true);
  if (!file) return false;
  list.file = path;
  list.fields = std::move(file->fields);
  for (AddressLine& line : file->records) list.records.push_back(std::move(line.values));
  rememberUsersFile(list);
  return true;
}

void OpenLastAddressList(AddressList& list) {
  const std::string last = ReadSetting("General", "LastUserAddressList");
  if (!last.empty() && OpenAddressList(list, last)) return;
  list = AddressList();
  const std::string usual = joinPath(ProgramFolder(), ReadSetting("General", "DefaultAddressList"));
  if (std::optional<AddressFile> file = readAddressFile(usual, ',', true)) list.fields = std::move(file->fields);
}

// ---- Writing

AddressList asStored(const AddressList& given, bool* isUtf8) {
  AddressList list = given;
  bool fits = true;
  forEachText(list, [&fits](const std::string& text) { fits = fits && isInCodePage(text); });
  if (fits) forEachText(list, [](std::string& text) { text = latinOfUtf8(text); });
  if (isUtf8) *isUtf8 = !fits;
  return list;
}

FileError SaveAddressListFile(AddressList& list, const std::string& path) {
  bool isUtf8 = false;
  const AddressList stored = asStored(list, &isUtf8);
  std::string text(isUtf8 ? Utf8Mark : "");
  const auto write = [&](const std::vector<std::string>& values) {
    for (std::size_t i = 0; i < values.size(); ++i) {
      if (i > 0) text += stored.separator;
      text += '"';
      for (const char letter : values[i]) text.append(letter == '"' ? 2 : 1, letter);
      text += '"';
    }
    text += "\r\n";
  };
  write(stored.fields);
  for (const std::vector<std::string>& record : stored.records) write(record);
  const FileError error = replaceWholeFile(path, asBytes(text));
  if (error != FileError::None) return error;
  list.file = path;
  rememberUsersFile(list);
  return error;
}

}  // namespace fv
