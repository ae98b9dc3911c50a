// A story runs through the columns of its frames, from page to page. Text is placed from the first column that a change
// can reach, until a column begins as it began before.
#pragma once

#include <span>
#include <vector>

#include "model/frame_pages.h"

namespace fv {

struct FlowColumn {
  FramePageId page;
  int column = 0;
  Rect area;
};

class StoryFlow {
 public:
  // Of the chain to which the frame page belongs. Links that form a ring or lead nowhere are cut.
  explicit StoryFlow(FramePageId page);

  std::span<const FlowColumn> columns() const { return columns_; }
  // Where a column of a frame page, or a text object stands among them; their number for overflow.
  int columnOf(FramePageId page, int column = 0) const;
  int columnOf(const PageObject* text) const;
  // The first column that a change of that word can reach.
  int firstReached(PageObject* text, std::int32_t word) const;

  // Places the text from one column on, at least as far as the last changed one. True when something changed.
  bool place(int first, int lastChanged);
  bool hasOverflow() const;

 private:
  std::vector<FlowColumn> columns_;
};

// All text objects of a story in text order, the overflow last; pages are loaded as needed.
std::vector<PageObject*> storyTexts(FramePageId page);

// What is wrong with a placed story; 0 when nothing is.
enum class FlowFault {
  None = 0,
  PartAlone = 2,      // a part does not follow the one before it
  LinesDoNotFit = 3,  // or the next line would
  ColumnStart = 4,
  Partition = 5,  // a fresh placement gives other text objects
  Overflow = 6,
  TextSize = 7,
};
FlowFault CheckStoryFlow(ChainKey chain);

}  // namespace fv
