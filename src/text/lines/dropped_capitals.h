// The enlarged first letter of a paragraph, with the signs in front of it: how large it is, where it stands and what
// room the lines beside it leave.
#pragma once

#include <optional>

#include "text/stories/text_state.h"

namespace fv {

struct DropCapFlags {
  enum { On = 1, WholeParagraph = 2, Raised = 4 };
};

// Lengths are twips.
struct DroppedCapital {
  int letters = 0;            // signs and the letter
  TextAttributes look;        // as large as they are
  std::int32_t baseline = 0;  // below that of the paragraph's first line
  std::int32_t raise = 0;     // so much further down the first line stands below a raised capital
  std::int16_t width = 0;     // with the distance to the text
  std::int16_t linesBeside = 0;
};

// The cursor stands at the first letter of a paragraph. None when it has no dropped capital, or no letter.
std::optional<DroppedCapital> MeasureInitialLetters(const TextState& state);

}  // namespace fv
