// A text's format, taken from one text object and given to another.
#pragma once

#include <vector>

#include "model/frames/text_objects.h"
#include "text/stories/text_state.h"

namespace fv {

// A column keeps its width and a text its links, hidden words and angle.
bool isPartOfFormat(StoryCode code);

struct TextFormat {
  static constexpr int MaxWords = 1000;

  FrameProperties frame;
  TabTable tabs;
  // The codes of the first paragraph, then what changes at each further one, with a separator between two.
  std::vector<StoryWord> codes;

  bool valid() const { return !codes.empty(); }
};

// Not valid when the text changes its look too often.
TextFormat CaptureTextFormat(const PageObject* text);
// Paragraph by paragraph; the last one's look goes on. False for a format that is not valid.
bool ApplyTextFormat(PageObject* text, const TextFormat& format);
// What the user may choose for a whole text: the space above it and its breaks. All else tells where it stands.
void applyFrameProperties(PageObject* text, const FrameProperties& wanted);

}  // namespace fv
