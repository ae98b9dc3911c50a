// Where everything stands on a composed line. Drawing, the caret and clicks take it from here.
#pragma once

#include <optional>
#include <vector>

#include "text/lines/dropped_capitals.h"
#include "text/lines/line_records.h"

namespace fv {

// Lengths are twips, from the left side of the text's column.
struct LineItem {
  enum Kind : std::uint8_t { Letter, Space, Tab, Hyphen, Capital };

  std::int32_t word = 0;  // in the story; the hyphen of a broken word has that of the word behind it
  std::int32_t left = 0;
  std::int32_t width = 0;  // up to the next item
  Kind kind = Letter;
  std::uint8_t character = 0;  // of a tab its leader, 0 without one
};

struct LineLayout {
  std::vector<LineItem> items;
  std::int32_t left = 0;  // ends of the text, without spaces that hang over; they are equal on an empty line
  std::int32_t right = 0;
  std::int32_t bulletLeft = 0;  // of the bullet or number of a paragraph that begins here
  std::optional<DroppedCapital> capital;
};

// A line of the text that the state reads, from 1. The cursor is left at its start, with all that is in force there.
LineLayout PrepareLineDrawState(TextState& state, int line);

}  // namespace fv
