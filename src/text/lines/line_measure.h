// The room that a line has in its column: what its indents leave, and the objects that its text flows around.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "text/lines/wrap_mask.h"
#include "text/stories/text_state.h"

namespace fv {

// The least measure of a line, whatever its indents are.
inline constexpr std::int32_t LeastMeasure = 80;

struct LineRoom {
  std::int32_t left = 0;  // of the text, from the column's left side
  std::int32_t measure = 0;
  std::int32_t bulletLeft = 0;  // of a bullet or number, and of a dropped capital behind it
  std::int32_t capitalLeft = 0;
  std::int32_t pushed = 0;  // to the right by an object, and tab stops with it
  bool narrowed = false;    // by an object
};

// The cursor stands at the line's first letter, with the attributes of its paragraph. Without a run the whole column is
// free. None when a run is too narrow for a line.
std::optional<LineRoom> ComputeLineMeasure(const TextCursor& lineStart, bool opensParagraph,
                                           const FreeRun* run = nullptr);

// The foot of a paragraph, for the line below it. That line's leading allows for letters of its own size above it;
// those of a headline reach further down. Below them it begins as low as needed, but no lower than a further line of
// the headline.
struct ParagraphFoot {
  std::int32_t leading = 0;  // none: the line goes on with its paragraph, or nothing stands above it
  std::int32_t descent = 0;

  // What the line keeps from it, more than its leading and the space between the two.
  std::int32_t clearance(std::int32_t lineLeading, std::int32_t ascent, std::int32_t space) const;
};

// Where the first line of a text stands. Only text that flows around others depends on it; its lines are old when it
// moves.
struct LinePlace {
  const WrapMask* wrap = nullptr;  // none: nothing is in the way
  Rect column;                     // with the height that the lines have
  std::int32_t pen = 0;            // baseline of the line before, the spaces between the two added
  bool opensColumn = true;         // there is no such line: the first one hangs on the column's top
  ParagraphFoot above;             // of it, less the spaces
  bool keepsClear = true;          // larger letters within the text keep other lines away
};

// The free places of a column for one line, from left to right and from top to bottom.
class WrapSearch {
 public:
  struct Band {
    std::int64_t baseline = 0;
    std::int32_t ascent = 0;
    std::int32_t descent = 0;
    std::int32_t step = 0;  // down to the next band
  };
  WrapSearch(const LinePlace& place, const Band& band);

  // None when the column ends.
  std::optional<FreeRun> next();
  std::int32_t movedDown() const { return movedDown_; }
  // And those to its right. Valid until the next one is taken.
  std::span<const FreeRun> lastAndBeside() const { return std::span(runs_).subspan(nextRun_ - 1); }
  void restart();

 private:
  bool findRuns();

  const LinePlace& place_;
  Band band_;
  std::int32_t movedDown_ = 0;
  std::vector<FreeRun> runs_;
  std::size_t nextRun_ = 0;
};

}  // namespace fv
