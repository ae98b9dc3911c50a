// Tab stops: the one that a tab leads to, how text hangs on it, and the codes that keep a table in a story.
#pragma once

#include "text/text_state.h"

namespace fv {

// From the left end of the line's text, as the position.
struct TabTarget {
  std::int32_t position = 0;
  TabKind kind = TabKind::Left;
  std::uint8_t leader = 0;
};
TabTarget FindTabStop(const TextCursor& lineStart, bool opensParagraph, std::int32_t position);

// The text behind a tab, as wide as it is by now.
struct TabbedText {
  TabKind kind = TabKind::None;
  std::int32_t from = 0;  // where the tab begins
  std::int32_t stop = 0;

  // Where the text begins. Of decimal text only the width in front of the separator counts.
  std::int32_t start(std::int32_t width) const;
};

// The table in force at the cursor as codes there; on wish those that stand there go.
void StoreTabStops(TextState& state, const TabTable& tabs, bool removeOld);
// Gives a text another table where it has the same one as the old one. False when it had another.
bool ReplaceTabStops(PageObject* text, const TabTable& old, const TabTable& tabs);

}  // namespace fv
