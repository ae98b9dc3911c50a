// Tab stops: the one that a tab leads to, how text hangs on it, and a text's table.
#pragma once

#include "text/stories/text_state.h"

namespace fv {

struct TabTarget {
  std::int32_t position = 0;
  TabKind kind = TabKind::Left;
  std::uint8_t leader = 0;
};
// Positions count from the left end of a line's text, which stands that far from the column's left side.
TabTarget FindTabStop(const TabTable& tabs, std::int32_t indent, std::int32_t position);

// Text behind a tab. It begins at the stop, ends there, or has its middle or its decimal separator there; where the
// room in front of the stop is used up it grows to the right.
struct TabbedText {
  TabTarget stop;
  std::int32_t from = 0;  // where the tab begins
  bool begins = true;     // there is no tab: the text begins the line

  // Where the text begins, with so much of it in front of the separator.
  std::int32_t start(std::int32_t width, std::int32_t beforeSeparator) const;
  // Its word spaces may change: it is tied to its left end only.
  bool elastic() const { return begins || stop.kind == TabKind::Left; }
};
TabbedText StartTab(const TabTable& tabs, std::int32_t indent, std::int32_t measure, std::int32_t position);

// Gives the whole text another table.
void StoreTabStops(TextState& state, const TabTable& tabs);

}  // namespace fv
