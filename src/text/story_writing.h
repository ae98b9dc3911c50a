// Writing into a story at the cursor, and removing from it. Nothing is written when the text object would pass its
// limit of words. Other places of the state stay where they are, unless they are moved along.
#pragma once

#include <initializer_list>
#include <span>
#include <string_view>

#include "shared/hook.h"
#include "text/text_state.h"

namespace fv {

// Words that a text object can still take.
int storyRoom(const TextState& state);

// ---- The cursor ends behind what was written.

bool PutStoryWords(TextState& state, std::span<const StoryWord> words);
bool PutStoryChar(TextState& state, std::uint8_t character);
bool PutStorySpecialChar(TextState& state, SpaceKind kind);
bool PutStoryStyledChar(TextState& state, std::uint8_t character, HyphenMark mark);
// A line end closes a paragraph and opens the next one; letters that stories lack become "?". Gives the words written.
int PutStoryString(TextState& state, std::string_view text);

// ---- The cursor ends on the code. All give the words that were inserted.

// A code that may not repeat takes the place of the one that stands there already, which inserts nothing.
int PutStoryCodeArgs(TextState& state, StoryCode code, std::span<const StoryWord> arguments, bool fromStyle = false);
int PutStoryCodeArgs(TextState& state, StoryCode code, std::initializer_list<int> arguments = {},
                     bool fromStyle = false);
int PutStoryBreak(TextState& state, BreakKind kind);
int PutStoryField(TextState& state, int kind, int variant, std::string_view text);
// The field at the cursor shows another text; gives by how many words it grew.
int ReplaceFieldText(TextState& state, std::string_view text);
// The code with the value in force at the cursor.
int PutCurrentCodeValue(TextState& state, StoryCode code);

// The place of the code among those that stand between the cursor and the next letter; -1 without one.
int FindCodeInRun(const TextState& state, StoryCode code);

// ---- Removal

// The cursor stays at its word when that one lies elsewhere, else it stands where the words were.
void RemoveStoryWords(TextState& state, std::int32_t first, int count);
// The code at the cursor with its arguments; gives the words removed.
int DeleteStoryWordAtCursor(TextState& state);
int DeleteBlockAtCursor(TextState& state);
// Leaves the leading codes alone.
void EmptyStoryText(TextState& state);

// Moves the state's other places by the words that were inserted at a place (removed ones count negative).
void moveStatePlaces(TextState& state, std::int32_t place, int inserted);

// ---- Marks of lines

void ClearStoryMarks(TextState& state);
void ClearLineMarks(TextState& state);  // from the start of the line to the cursor
void setLineStart(TextState& state);    // on the letter or space at the cursor

// Told of every change made here, after it: whoever keeps lines or places of a story moves them.
struct StoryHooks {
  Hook<void(PageObject& text, std::int32_t place, int removed, int inserted)> wordsChanged;
};
StoryHooks& storyHooks();

}  // namespace fv
