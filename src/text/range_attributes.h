// An attribute on a range of a story: on the selection, on its paragraphs, or on the whole of it.
#pragma once

#include <span>

#include "text/text_state.h"

namespace fv {

// Finds the words that a change of attributes concerns: all without editing, else those of caret or selection. The
// cursor and `rangeStart` stand at the first one, with the attributes in force there.
void TextCursorReset(TextState& state);

// Sets the code over the whole range; the text behind it keeps its look. False when the story has no room.
bool setRangeAttribute(TextState& state, StoryCode code, std::span<const StoryWord> arguments);
// With the value in force at the start of the range.
bool TextCursorStep(TextState& state, StoryCode code);

// All codes but those that shape the text.
void StripStoryCodes(TextState& state);
// Removes a code from the leading ones; the cursor ends at the start of the text.
void SeekToCode(TextState& state, StoryCode code);

bool TextFramesMatch(const PageObject& a, const PageObject& b);

}  // namespace fv
