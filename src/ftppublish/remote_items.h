// The files of a folder on the server as a list shows them, and the order that its columns give them.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace fv::ftppublish {

struct RemoteItem {
  int number = 0;  // by which others speak of it
  std::string name;
  std::uint64_t size = 0;
  std::string type;
  std::int64_t modified = 0;  // seconds since 1970; 0: not known
  bool folder = false;
  bool exists = true;  // false for a new folder until it has a name
  bool link = false;   // it may lead to a folder, which stays when the link is deleted
};

enum class ItemColumn { Name, Size, Type, Modified };
inline constexpr int ItemColumns = 4;

struct ItemOrder {
  ItemColumn column = ItemColumn::Name;
  bool ascending = true;
  friend bool operator==(const ItemOrder&, const ItemOrder&) = default;
};

// Folders come first, and last when the order is turned. A folder without a name yet is always the last.
void sortItems(std::vector<RemoteItem>& items, ItemOrder order);

std::string itemText(const RemoteItem& item, ItemColumn column);
// As the desktop calls it, else by its ending.
std::string typeOfFile(std::string_view name);

}  // namespace fv::ftppublish
