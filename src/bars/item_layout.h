// Where the items of a bar stand, in a dock or in rows on a floating bar.
#pragma once

#include "bars/bar.h"

namespace fv {

struct GroupLabel {
  Rect place;
  std::string text;
  bool centered = false;
};

struct BarLayout {
  std::vector<Rect> items;  // empty for what isn't seen
  std::vector<Rect> separators;
  std::vector<GroupLabel> labels;
  Size size;
  int rows = 1;
};

// Nothing changes. The length is that of the dock, which some items fill, or the width that a floating bar keeps to;
// 0 asks for as much as there is to show. From a floating bar's top left corner, caption included.
BarLayout LayoutBarItems(const Bar& bar, DockSide side, int length = 0);

// With room for each of its sets, so that nothing around moves when the selection changes.
Size barSize(const Bar& bar, DockSide side, int length = 0);

// How many colors the bar has room for; a floating one always the same number.
inline constexpr int FloatingColors = 16;
void setColorCount(Bar& bar, int count);
// In a dock of that length there stand as many as fit.
void fitColors(Bar& bar, DockSide side, int length);

}  // namespace fv
