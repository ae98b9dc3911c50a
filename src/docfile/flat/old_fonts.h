// Fonts and letters from before version 29.
#pragma once

#include <vector>

#include "model/stories/story_words.h"
#include "text/fonts/font_table.h"

namespace fv {

class OldFonts {
 public:
  explicit OldFonts(FontTable stored);
  void convertStory(std::vector<StoryWord>& words);
  FontTable table() const;
  bool isTold() const;  // a text uses a font that is kept by its old name
};

}  // namespace fv
