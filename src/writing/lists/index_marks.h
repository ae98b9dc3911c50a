// Marks for the index: text that stands hidden behind a word and names its entry.
#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace fv {

// Letters of stories.
struct IndexMark {
  static constexpr int Condition = 1;  // of its text

  std::string main, sub;
  std::string text() const { return main + '/' + sub; }
};
IndexMark ParseIndexEntry(std::string_view text);  // only the last slash parts it

// Texts of marks that the publication knows, for those who write further ones.
std::vector<std::string> knownIndexEntries();
void StoreIndexEntries(std::span<const std::string> entries);

void registerIndexMarks();  // the dialog that makes them

}  // namespace fv
