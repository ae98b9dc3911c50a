// The lines of a text object as they stand on its page: for drawing, the caret and the highlight.
#pragma once

#include <vector>

#include "model/objects/objects.h"

namespace fv {

// Twips from the text's origin: the left side of its column and the baseline of its first line.
struct FrameLine {
  std::int32_t left = 0;  // of its text
  std::int32_t right = 0;
  std::int32_t baseline = 0;
  std::int32_t ascent = 0;
  std::int32_t descent = 0;
};
std::vector<FrameLine> frameLines(const PageObject* text);

}  // namespace fv
