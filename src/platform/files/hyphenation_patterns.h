// Reads a hyphenation dictionary for libhyphen in a moment. The library's own reader takes seconds for large ones, as
// the German.
#pragma once

#include <string>
#include <vector>

struct _HyphenDict;

namespace fv {

// A break that changes the letters around it, as "ff" to "ff" and "f"; in the dictionary's own letters.
struct ChangedBreak {
  std::string original;
  std::string before;
  std::string after;
};

struct HyphenationPatterns {
  _HyphenDict* dictionary = nullptr;  // freed with hnj_hyphen_free; none when the file holds none
  std::vector<ChangedBreak> changed;
};
HyphenationPatterns loadHyphenationPatterns(const std::string& path);

}  // namespace fv
