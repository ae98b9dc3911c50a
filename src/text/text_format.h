// A text's format, taken from one text object and given to another.
#pragma once

#include <vector>

#include "model/text_objects.h"
#include "text/text_state.h"

namespace fv {

struct TextFormat {
  static constexpr int MaxWords = 1000;

  FrameProperties frame;
  std::vector<StoryWord> codes;  // a run for each place where the text changes, with a separator between two
  bool valid() const { return !codes.empty(); }
};

// Not valid when the codes are too many.
TextFormat CaptureTextFormat(const PageObject* text);
// False for a format that is not valid.
bool ApplyTextFormat(PageObject* text, const TextFormat& format);

}  // namespace fv
