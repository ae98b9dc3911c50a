#include "shared/dialog_items.h"

#include <charconv>
#include <string>

#include "shared/message_boxes.h"

namespace fv {

std::optional<int> DlgGetItemInt(const Dialog& dialog, int id) {
  const std::string text = dialog.item(id).text();
  const std::size_t start = text.find_first_not_of(' ');
  if (start == std::string::npos) return {};
  const char* end = text.data() + text.find_last_not_of(' ') + 1;
  int value = 0;
  const auto read = std::from_chars(text.data() + start, end, value);
  return read.ec == std::errc() && read.ptr == end ? std::optional(value) : std::nullopt;
}

void DlgSetItemInt(const Dialog& dialog, int id, int value) { dialog.item(id).setText(std::to_string(value)); }

void DlgShowItem(const Dialog& dialog, int id, bool shown) {
  dialog.item(id).show(shown);
  dialog.item(id).enable(shown);
}

void DlgSelectEditText(const Dialog& dialog, int id) {
  dialog.item(id).focus();
  dialog.item(id).selectText();
}

bool refuseField(const Dialog& dialog, int id, StringId reason) {
  ShowMessageId(reason, BoxOk | BoxWarning, {}, dialog.window());
  DlgSelectEditText(dialog, id);
  return false;
}

int FindListText(const Control& list, std::string_view text) {
  for (int index = 0; index < list.count(); ++index) {
    if (list.entry(index) == text) return index;
  }
  return -1;
}

}  // namespace fv
