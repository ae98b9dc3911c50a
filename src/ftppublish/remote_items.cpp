#include "ftppublish/remote_items.h"

#include <algorithm>

#include "ftppublish/resource_library.h"
#include "platform/desktop/dialogs/file_kinds.h"
#include "platform/desktop/locale_formats.h"
#include "shared/string_ids.h"

namespace fv::ftppublish {

namespace {

char upperAscii(char c) { return c >= 'a' && c <= 'z' ? char(c - 'a' + 'A') : c; }

bool isBefore(std::string_view a, std::string_view b) {
  return std::ranges::lexicographical_compare(a, b, {}, upperAscii, upperAscii);
}

// Below 0: a comes first.
int compared(const RemoteItem& a, const RemoteItem& b, ItemColumn column) {
  const auto texts = [](std::string_view one, std::string_view other) {
    return isBefore(one, other) ? -1 : int(isBefore(other, one));
  };
  if (a.folder != b.folder) return a.folder ? -1 : 1;
  int result = 0;
  if (column == ItemColumn::Modified) {
    result = a.modified < b.modified ? -1 : int(a.modified > b.modified);
  } else if (!a.folder && column == ItemColumn::Size) {
    result = a.size < b.size ? -1 : int(a.size > b.size);
  } else if (!a.folder && column == ItemColumn::Type) {
    result = texts(a.type, b.type);
  }
  if (result == 0) result = texts(a.name, b.name);
  return result != 0 ? result : a.name.compare(b.name);
}

}  // namespace

void sortItems(std::vector<RemoteItem>& items, ItemOrder order) {
  std::ranges::sort(items, [&](const RemoteItem& a, const RemoteItem& b) {
    if (a.exists != b.exists) return a.exists;
    const int result = compared(a, b, order.column);
    return order.ascending ? result < 0 : result > 0;
  });
}

std::string itemText(const RemoteItem& item, ItemColumn column) {
  switch (column) {
    case ItemColumn::Name:
      return item.name;
    case ItemColumn::Size:
      return item.folder ? "" : filledText(StringId::FtpKilobytes, {item.size / 1024 + 1});
    case ItemColumn::Type:
      return item.type;
    case ItemColumn::Modified:
      break;
  }
  if (item.modified == 0) return {};
  const LocalTime time = localTime(item.modified);
  return fillPattern("%02d/%02d/%04d %02d:%02d", {time.day, time.month, time.year, time.hour, time.minute});
}

std::string typeOfFile(std::string_view name) {
  std::string known = fileKindName(name);
  if (!known.empty()) return known;
  const std::size_t point = name.rfind('.');
  std::string ending(point == name.npos ? "" : name.substr(point + 1));
  std::ranges::transform(ending, ending.begin(), upperAscii);
  return ending.empty() ? std::string(textOf(StringId::FtpUnknownType))
                        : filledText(StringId::FtpTypeOfEnding, {ending});
}

}  // namespace fv::ftppublish
