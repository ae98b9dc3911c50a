// Tab stops: the one that a tab leads to, how text hangs on it, and a text's table.
#pragma once

#include "text/text_state.h"

namespace fv {

struct TabTarget {
  std::int32_t position = 0;
  TabKind kind = TabKind::Left;
  std::uint8_t leader = 0;
};
// Positions count from the left end of a line's text, which stands that far from the column's left side.
TabTarget FindTabStop(const TabTable& tabs, std::int32_t indent, std::int32_t position);

// Text that hangs on a stop: it begins there, ends there or has its middle or its decimal separator there. Where the
// room in front of the stop is used up it grows to the right.
struct TabbedText {
  TabKind kind = TabKind::None;  // none: the text begins the line
  std::int32_t from = 0;         // where the tab begins
  std::int32_t stop = 0;

  // Where the text begins, with so much of it in front of the separator.
  std::int32_t start(std::int32_t width, std::int32_t beforeSeparator) const;
};

// Gives the whole text another table.
void StoreTabStops(TextState& state, const TabTable& tabs);

}  // namespace fv
