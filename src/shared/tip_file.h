// Files of short texts that come along with the program: the pages of the guide and the tips of the day. A blank line
// stands between two texts.
#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

namespace fv {

enum class TipSource { Cues, Tips };

// What stands at the beginning of a window into such a file, and where the next text begins. Without a blank line the
// window is one text.
std::string_view tipEntry(std::string_view window, std::size_t& next);
inline constexpr std::size_t TipWindow = 499;

struct Tip {
  std::size_t place = 0;  // where it begins in the file
  bool isFun = false;     // and teaches nothing
  std::string text;
};
std::string tipFilePath(TipSource source);
std::vector<Tip> readTips(TipSource source);  // none without a file

// The entry with that number, counted from 0 without the tips that are only fun; behind the last one the first comes
// again, and -1 is the last one. Gives the number that was read, or -1 without a file.
int ReadTipLine(int entry, std::string& text, TipSource source);

}  // namespace fv
