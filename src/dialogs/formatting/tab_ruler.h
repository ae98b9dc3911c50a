// The ruler of Tabs & Indents: a strip at half size on which tab stops and indents are placed and dragged.
#pragma once

#include <functional>
#include <optional>

#include "platform/desktop/dialogs/dialog.h"
#include "platform/desktop/windows/canvas.h"
#include "text/stories/text_state.h"

namespace fv {

// Twips from the left side of the lines; the right indent from their right one.
struct ParagraphRuler {
  TabTable tabs;
  int width = 0;  // of the lines
  int firstLine = 0;
  int left = 0;
  int right = 0;
  int selected = -1;         // a tab stop
  std::optional<int> typed;  // where the stop is that was placed by its number last: what is chosen next is for it
  friend bool operator==(const ParagraphRuler&, const ParagraphRuler&) = default;

  int leftmost() const { return left + std::min(firstLine, 0); }
};

// In the place of one that stands close to it; otherwise in order. Without room for another nothing changes.
void placeTabStop(ParagraphRuler& ruler, TabStop stop);
void removeTabStop(ParagraphRuler& ruler, int index);

enum class IndentMark { FirstLine, Left, Right };
// Held to what leaves room for text. The place is that of the mark on the ruler.
void placeIndent(ParagraphRuler& ruler, IndentMark mark, int place);

// A click where nothing stands sets the new stop. Changed is called after each step of a drag.
Canvas createTabRuler(const Dialog& dialog, int area, ParagraphRuler& ruler, std::function<TabStop(int place)> newStop,
                      std::function<void()> changed);

}  // namespace fv
