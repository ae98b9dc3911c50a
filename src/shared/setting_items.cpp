#include "shared/setting_items.h"

namespace fv {

std::vector<std::string> settingItems(std::string_view text) {
  std::vector<std::string> items;
  while (true) {
    const std::size_t comma = text.find(',');
    std::string_view item = text.substr(0, comma);
    while (item.starts_with(' ')) item.remove_prefix(1);
    items.emplace_back(item);
    if (comma == text.npos) return items;
    text.remove_prefix(comma + 1);
  }
}

}  // namespace fv
