// Where lines stand in a column, and how many of them have room.
#pragma once

#include <optional>

#include "model/frame_pages.h"
#include "text/line_records.h"

namespace fv {

// The column's rectangle, from the layout that counts now.
Rect columnArea(const FramePage& page, int column);

// Goes down a column from line to line. Only what stands above decides where the next text begins.
class ColumnPen {
 public:
  // The first text of a story keeps the space above it.
  ColumnPen(ObjectList* list, const Rect& column, bool opensStory);

  // Of the first lines of the text, those that have room below the pen; lines are broken as needed. There may be more.
  struct Fit {
    int lines = 0;
    bool all = false;  // the text ends with them
  };
  Fit fit(PageObject* text);
  // Puts the text's lines below the pen; gives the baseline of the first.
  std::int32_t place(PageObject* text);

  bool opensColumn() const { return opensColumn_; }

 private:
  LinePlace linePlace(PageObject* text);

  ObjectList* list_;
  Rect column_;
  bool opensStory_;
  bool opensColumn_ = true;
  std::int64_t baseline_ = 0;                    // of the last line
  std::int64_t firstBaseline_ = 0;               // of the column: no other lies above it
  std::int32_t spaceBelow_ = 0;                  // that the last paragraph left
  std::optional<std::optional<WrapMask>> wrap_;  // made when a text asks for it
};

// The space above a block.
std::int32_t blockSpaceAbove(const PageObject* text);

// Does the text stand, or could its story come to stand, in one of the rectangles? Free text is asked where it is.
bool TouchesFlowRegion(const PageObject* text, const Rect& rect, const Rect* other = nullptr);

}  // namespace fv
