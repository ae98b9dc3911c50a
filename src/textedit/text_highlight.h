// The selected text shows through a tint over its lines, and grows and shrinks with the pointer.
#pragma once

#include "textedit/text_positions.h"

namespace fv {

// Shows what the state has selected; what is shown already stays. Without a selection nothing is left.
void showHighlight();
void hideHighlight();

// The end of the selection that moves goes to a place; a caret becomes a selection. When it comes to the other end,
// the caret stands there again.
void MoveSelectionEnd(TextPosition position);

// Selecting with the pointer: fills the drag slots; the press has set the caret or moved an end.
void startTextSelection();

void selectText(std::int32_t first, std::int32_t end);
void selectAllText();
// The word under a point on the page. False: none is there, and nothing changes.
bool selectWordAt(Point document);

}  // namespace fv
