// Reads a hyphenation dictionary for libhyphen in a moment. The library's own reader takes seconds for large ones, as
// the German.
#pragma once

#include <string>

struct _HyphenDict;

namespace fv {

// Null when the file is none. Freed with hnj_hyphen_free.
_HyphenDict* loadHyphenationPatterns(const std::string& path);

}  // namespace fv
