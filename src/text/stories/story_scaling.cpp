#include "text/stories/story_scaling.h"

#include "text/flow/frame_text_walks.h"
#include "text/stories/attribute_changes.h"
#include "text/stories/code_interpreter.h"
#include "text/stories/story_cursor.h"
#include "text/stories/story_writing.h"

namespace fv {

void ScaleStoryCodes(PageObject* object, int scale, std::uint32_t group) {
  TextData* text = object ? object->as<TextData>() : nullptr;
  if (!text || scale == 1000) return;
  const TextReading reading(object);
  TextState& state = *reading;
  const TextAttributes start = state.textStart.attributes;
  forEachStoryCode(text->words, [&](StoryCode code, int place) {
    if (!attributeField(code) || place >= text->words.size()) return;
    text->words.set(place, StoryWord(scaledCodeValue(code, std::int16_t(text->words[place]), group, scale)));
  });
  forEachTextState(object, readTextStart);
  // What the text has from the default attributes gets a code of its own.
  const std::pair<StoryCode, bool> inForce[] = {
      {StoryCode::Size, true},
      {StoryCode::WidthLength, start.widthMode == 0},
      {StoryCode::LeadingPercent, start.leadingMode == 1},
      {StoryCode::LeadingLength, start.leadingMode != 1},
      {StoryCode::SpaceBelowPercent, start.spaceBelowMode == 0},
      {StoryCode::SpaceBelowLength, start.spaceBelowMode != 0},
  };
  for (const auto& [code, used] : inForce) {
    const std::int16_t before = start.*attributeField(code), after = scaledCodeValue(code, before, group, scale);
    CursorToStoryStart(state);
    if (used && before != after && FindCodeInRun(state, code) < 0) PutStoryCodeArgs(state, code, {after});
  }
}

}  // namespace fv
