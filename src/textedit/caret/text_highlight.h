// The selected text shows through a tint over its lines, and grows and shrinks with the pointer.
#pragma once

#include <span>

#include "text/flow/text_places.h"
#include "textedit/caret/text_positions.h"

namespace fv {

// Shows what the state has selected; what is shown already stays. Without a selection nothing is left.
void showHighlight();
void hideHighlight();

// The other one goes to a place in any text of the story; a caret becomes a selection. When both come together, the
// caret stands there again.
StoryPlace fixedSelectionEnd();
void selectFrom(const StoryPlace& fixed, PageObject* text, TextPosition position);

// Selecting with the pointer, also in the story's other columns and frames. The press has set the caret, or selected
// the first word or paragraph; or, with Shift, it moves an end.
enum class SelectedUnit { Letter, Word, Paragraph };
void startTextSelection(SelectedUnit unit = SelectedUnit::Letter);
void extendTextSelection();

// Of texts in frames the one to which a point belongs, for a press and the pointer that selects alike.
PageObject* nearestText(std::span<PageObject* const> texts, Point point);

void selectText(std::int32_t first, std::int32_t end);  // of the edited text
// The word under a point on the page. False: none is there, and nothing changes.
bool selectWordAt(Point document);

}  // namespace fv
