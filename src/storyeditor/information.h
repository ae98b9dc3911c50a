// The story's title and how long it is.
#pragma once

#include "storyeditor/editor.h"

namespace fv::storyeditor {

struct StoryLength {
  int words = 0;
  int characters = 0;  // blanks too, ends of lines not
  friend bool operator==(const StoryLength&, const StoryLength&) = default;
};
StoryLength lengthOf(const StoryText& story);

void showInformation(Editor& editor);

}  // namespace fv::storyeditor
