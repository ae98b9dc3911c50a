// What a mark for the index says: a main entry and, if there is one, the sub entry below it.
#pragma once

#include <string>
#include <string_view>

namespace fv {

inline constexpr int IndexCondition = 1;  // under which their text is hidden

struct IndexMark {
  std::string main, sub;  // letters of stories

  std::string text() const;   // as it stands hidden in a story: "main/sub"
  std::string shown() const;  // to people
};
// Outer gaps count for nothing.
IndexMark ParseIndexEntry(std::string_view text);

}  // namespace fv
