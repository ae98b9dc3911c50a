// Fonts and letters from before version 29.
#pragma once

#include <map>
#include <vector>

#include "model/stories/story_words.h"
#include "text/fonts/font_table.h"

namespace fv {

class OldFonts {
 public:
  explicit OldFonts(FontTable stored);
  void convertStory(std::vector<StoryWord>& words);
  const FontTable& table() const { return table_; }
  bool isTold() const;  // a text uses a font that is kept by its old name

 private:
  FontEntry& entryOf(FontId font);

  FontTable table_;
  std::map<int, std::size_t> places_;  // of each old face number in the table
};

}  // namespace fv
