// What readers see of a text, without index marks and codes.
#pragma once

#include <string>

#include "textedit/caret/text_positions.h"

namespace fv {

// Letters of stories; every kind of space and the end of a line are a blank.
std::string lettersOf(const TextData& text, const TextItem& item);
std::string lettersIn(const TextData& text, const WordPlace& place);

}  // namespace fv
