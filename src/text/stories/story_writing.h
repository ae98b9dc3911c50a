// Writing into a story at the cursor, and removing from it. Nothing is written when the text object would pass its
// limit of words. All places that states keep in the story move along with their words; one that stands exactly where
// words are put in stays in front of them.
#pragma once

#include <initializer_list>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "shared/hook.h"
#include "text/stories/text_state.h"

namespace fv {

// Words that the text object can still take.
int storyRoom(const TextState& state);

// ---- Text. The cursor ends behind it.

bool PutStoryWords(TextState& state, std::span<const StoryWord> words);
bool PutStoryChar(TextState& state, std::uint8_t character);
// UTF-8. A line end closes a paragraph and opens the next one; letters that stories lack become "?". Gives the words
// written.
int PutStoryString(TextState& state, std::string_view text);
std::vector<StoryWord> wordsOfText(std::string_view text);
// What Enter writes: the end of a paragraph and the start of the next one.
int PutParagraphEnd(TextState& state);

// ---- Codes. The cursor ends on the code; all give the words inserted.

// A code that may not repeat takes the place of the one that stands there already, which inserts nothing.
int PutStoryCodeArgs(TextState& state, StoryCode code, std::span<const StoryWord> arguments, bool fromStyle = false);
int PutStoryCodeArgs(TextState& state, StoryCode code, std::initializer_list<int> arguments = {},
                     bool fromStyle = false);
int PutStoryField(TextState& state, int kind, int variant, std::string_view text);
// The field at the cursor shows another text; gives by how many words it grew.
int ReplaceFieldText(TextState& state, std::string_view text);
// Of the field that stands there.
bool showsFieldText(const StoryWords& words, int field, std::string_view text);
std::string textOfField(const StoryWords& words, int field);
std::string textInField(std::string_view text);  // what a field would make of it

// The place of a code among those that stand between the cursor and the next letter; -1 without one.
int FindCodeInRun(const TextState& state, StoryCode code);

// ---- Removal. A cursor on a removed word stands at the one that stayed behind it.

void RemoveStoryWords(TextState& state, std::int32_t first, int count);

// Told of every change made here, after it: who keeps lines or places of a story moves them.
struct StoryHooks {
  Hook<void(PageObject& text, std::int32_t place, int removed, int inserted)> wordsChanged;
};
StoryHooks& storyHooks();

}  // namespace fv
