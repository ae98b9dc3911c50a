// Where the caret can stand in a text, and which place on the page that is.
#pragma once

#include "text/lines/frame_lines.h"
#include "text/stories/text_state.h"

namespace fv {

// What the caret steps over in one: a letter, a space, a field with all its text, or a break.
struct TextItem {
  enum Kind : std::uint8_t { None, Letter, Space, Field, LineBreak, ParagraphEnd, TextEnd };
  Kind kind = None;
  std::int32_t first = 0;
  std::int32_t end = 0;  // behind its last word

  bool isText() const { return kind == Letter || kind == Space || kind == Field; }
};

// Those on both sides of a word; inside an item, the one before it and itself.
struct ItemsAround {
  TextItem before;
  TextItem behind;
};
ItemsAround itemsAround(const TextData& text, std::int32_t word);
std::vector<TextItem> textItems(const TextData& text);  // all, to the end of the text

// The nearest place for the caret: what is typed there looks like the letter before it.
std::int32_t caretWord(const ItemsAround& around);
std::int32_t caretWord(const TextData& text, std::int32_t word);

// Behind the index marks that stand hidden at a place.
std::int32_t behindMarks(const StoryWords& words, std::int32_t place);

// Letters and digits, and the apostrophes between them, on both sides of a place. Empty where no word is.
struct WordPlace {
  std::int32_t first = 0;
  std::int32_t end = 0;
};
WordPlace wordAround(const TextData& text, std::int32_t place);

struct TextPosition {
  std::int32_t word = 0;
  bool atLineEnd = false;  // behind the last letter of a line, not in front of the next line's first one
  friend bool operator==(const TextPosition&, const TextPosition&) = default;
};

int lineCount(PageObject* text);
// Lines count from 1. Lengths are twips from the text's origin.
struct CaretSpot {
  int line = 1;
  std::int32_t x = 0;
};
CaretSpot WordToTextPosition(PageObject* text, TextPosition position);

// The nearest place for the caret to a point on the page, also in turned text.
TextPosition PointToTextPosition(PageObject* text, Point document);
int PickLine(PageObject* text, Point fromOrigin);
int lineHeightAt(PageObject* text, Point document);  // of the nearest line
TextPosition PickColumn(PageObject* text, int line, std::int32_t x);

enum class LineSide { Start, End };
TextPosition lineSide(PageObject* text, int line, LineSide side);

// Of the line at a place: the corners of its part between two places across, turned with the text.
Corners lineBand(PageObject* text, const FrameLine& line, std::int32_t left, std::int32_t right);

}  // namespace fv
