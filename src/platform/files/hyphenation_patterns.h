// Reads a hyphenation dictionary for libhyphen in a moment. The library's own reader takes seconds for large ones, as
// the German.
#pragma once

#include <string>
#include <vector>

struct _HyphenDict;

namespace fv {

// Null when the file is none. Freed with hnj_hyphen_free.
_HyphenDict* loadHyphenationPatterns(const std::string& path);

// A break that changes the letters around it, as "ff" to "ff" and "f"; in the dictionary's own letters.
struct ChangedBreak {
  std::string original;
  std::string before;
  std::string after;
};
std::vector<ChangedBreak> changedBreaks(const std::string& path);

}  // namespace fv
