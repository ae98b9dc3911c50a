// The lines of a text object: where they begin, how high and how wide they are. They are made once and kept as long as
// the words and the width of the column stay; a change breaks again only the lines that it reaches.
#pragma once

#include <vector>

#include "text/text_state.h"
#include "text/wrap_mask.h"

namespace fv {

// Lengths are twips.
struct LineRecord {
  enum : std::uint8_t { OpensParagraph = 1, EndsInHyphen = 2, BeginsInField = 4 };

  std::uint16_t firstWord = 0;  // the break in front of the line, else the marked letter or space that begins it
  std::uint16_t entry = 0;      // what is in force there: an index into LineList::entries
  std::int16_t leading = 0;
  std::int16_t ascent = 0;  // greatest of all its letters, their shifts counted; so the descent
  std::int16_t descent = 0;
  std::int16_t spaceAbove = 0;  // that the paragraph left below it which ended with the line before
  std::uint16_t movedDown = 0;  // past objects that the text flows around
  std::uint16_t retries = 0;    // places that were too narrow for it
  std::int16_t left = 0;        // of its text, from the column's left side
  std::int16_t measure = 0;     // room from there on
  std::int16_t width = 0;       // of its text with natural word spaces
  std::uint8_t flags = 0;

  // From the baseline of the line before to its own.
  int advance() const { return leading + spaceAbove + movedDown; }
};

struct LineList {
  std::vector<LineRecord> lines;
  std::vector<TextCursor> entries;
  bool complete = false;  // down to the end of the text
  ListCount listBehind;   // where numbers go on in the next text object; holds for complete lines

  // A line's start, for a state that reads the same text.
  TextCursor start(int line) const;
};

// Where the first line stands. Only text that flows around others depends on it; its lines are old when it moves.
struct LinePlace {
  const WrapMask* wrap = nullptr;  // none: nothing is in the way
  Rect column;                     // with the height that the lines have
  std::int32_t pen = 0;            // baseline of the line before, the spaces between the two added
  bool opensColumn = true;         // there is no such line: the first one hangs on the column's top
};

// The lines that are known and still hold; others are dropped.
const LineList& textLines(PageObject* text);

enum class LineBreaking {
  Complete,
  More,    // the limit came first
  NoRoom,  // the next line finds no place in the column beside the objects there
};
// Goes on behind the lines that hold, until there are that many or the text ends.
LineBreaking BreakLines(PageObject* text, int lines, const LinePlace& place = {});
inline constexpr int AllLines = 0x7FFFFFFF;

// Makes the lines of a text that was read from a file: they stay where they were broken then.
void ReadLines(PageObject* text, const LinePlace& place = {});
// Breaks all lines again, whatever is known of them.
LineBreaking ComposeText(PageObject* text, const LinePlace& place = {});

// When the text before ends with another number (ListBefore). Breaks no line; false when nothing changed behind it.
bool renumberLines(PageObject* text);

// ---- For text that goes from one text object to another: its lines go along.

// Takes the lines from one on out of the list. In the new text object their words stand that much further back.
LineList takeLines(PageObject* text, int firstLine, int wordsBefore);
// Puts lines behind those of a text whose words they joined, that much further back. The line in front of them is
// broken again, and as many behind it as that changes.
void joinLines(PageObject* text, LineList&& lines, int wordsBefore);

}  // namespace fv
