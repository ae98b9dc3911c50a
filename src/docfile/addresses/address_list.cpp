#include "docfile/addresses/address_list.h"

#include <algorithm>
#include <charconv>

#include "platform/files/ascii.h"
#include "shared/strings.h"

namespace fv {

static bool beginsWith(std::string_view name, std::string_view marker) {
  return name.size() >= marker.size() && sameText(name.substr(0, marker.size()), marker);
}

static void leadLinksTo(HyperlinkTable& links, const std::string& before, const std::string& target) {
  for (auto& [id, link] : links) {
    const bool leadsOut = link.linkKind == HyperlinkKind::InternetPage || link.linkKind == HyperlinkKind::Mail;
    if (leadsOut && sameText(link.target, before)) link.target = target;
  }
}

void SetFieldValue(AddressList& list, HyperlinkTable& links, std::size_t record, std::size_t field,
                   const std::string& text) {
  if (record >= list.records.size() || field >= list.fields.size()) return;
  std::string& value = list.records[record][field];
  if (!value.empty() && beginsWith(list.fields[field], "[E]")) leadLinksTo(links, value, text);
  value = text;
}

bool InsertRecord(AddressList& list, std::size_t place) {
  if (list.records.size() >= AddressList::MostRecords) return false;
  const auto at = list.records.begin() + std::ptrdiff_t(std::min(place, list.records.size()));
  list.records.emplace(at, list.fields.size());
  return true;
}

void DeleteRecord(AddressList& list, std::size_t place) {
  if (place < list.records.size()) list.records.erase(list.records.begin() + std::ptrdiff_t(place));
}

bool isBlankRecord(const std::vector<std::string>& values) { return std::ranges::all_of(values, &std::string::empty); }

void RestructureFields(AddressList& list, std::span<const FieldChange> fields) {
  for (std::vector<std::string>& record : list.records) {
    std::vector<std::string> values(fields.size());
    for (std::size_t i = 0; i < fields.size(); ++i) {
      if (fields[i].before) values[i] = std::move(record[*fields[i].before]);
    }
    record = std::move(values);
  }
  list.fields.clear();
  for (const FieldChange& field : fields) list.fields.push_back(field.name);
  list.marked.clear();
}

// ---- Markers

int ParseFieldMarker(std::string_view name, int* number) {
  constexpr std::string_view Letters = "lphgcw";  // kinds 1 to 6
  if (number) *number = 0;
  if (name.size() < 3 || name[0] != '[') return -1;
  const std::size_t kind = Letters.find(lowerAscii(name[1]));
  if (kind == Letters.npos) return -1;
  if (number) std::from_chars(name.data() + 2, name.data() + name.size(), *number);
  return int(kind) + 1;
}

std::string_view fieldDisplayName(std::string_view name) {
  const std::size_t end = name.starts_with('[') ? name.find(']') : name.npos;
  return end == name.npos ? name : name.substr(end + 1);
}

std::optional<std::size_t> FindMarkedField(const AddressList& list, std::size_t from, int kind) {
  for (std::size_t field = from; field < list.fields.size(); ++field) {
    const int found = ParseFieldMarker(list.fields[field]);
    if (found == kind || (found == 3 && kind == 1)) return field;
  }
  return std::nullopt;
}

std::size_t SelectFieldGroup(AddressList& list, int group, std::string& title) {
  constexpr int GroupKind = 4;
  title.clear();
  if (list.records.empty()) return 0;
  list.marked.clear();
  std::optional<std::size_t> field = FindMarkedField(list, 0, GroupKind);
  for (int n = 1; field && n < group; ++n) field = FindMarkedField(list, *field + 1, GroupKind);
  if (!field) return 0;
  title = fieldDisplayName(list.fields[*field]);
  std::size_t count = 0;
  for (std::string_view numbers = list.records[0][*field]; !numbers.empty(); ++count) {  // "3, 4, 7"
    std::size_t number = 0;
    std::from_chars(numbers.data(), numbers.data() + numbers.size(), number);
    if (number >= 1 && number <= list.fields.size()) list.marked.insert(number - 1);
    const std::size_t comma = std::min(numbers.find(", "), numbers.size());
    numbers.remove_prefix(std::min(comma + 2, numbers.size()));
  }
  return count;
}

}  // namespace fv
