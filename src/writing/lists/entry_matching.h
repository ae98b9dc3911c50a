// Entries of a list are found again in what it would hold now, though words of either may have changed since.
#pragma once

#include <string>
#include <vector>

namespace fv {

struct EntryName {
  std::string words;
  std::string main;  // of a sub entry: the words of the one above it
  bool isSub = false;

  // "red" may stand below "apple" and below "cherry".
  std::string full() const { return isSub ? main + '\n' + words : words; }
};

inline constexpr int NoCounterpart = -1;
// For each of them, in the order of their list, its place among the others. Where words tell nothing, its neighbours
// do, if they leave no choice.
std::vector<int> counterparts(const std::vector<EntryName>& entries, const std::vector<EntryName>& others);

}  // namespace fv
