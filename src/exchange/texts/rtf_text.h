// The letters of one paragraph, from whatever page and country, with the places where their look changes.
#pragma once

#include <cstdint>
#include <map>
#include <string_view>
#include <vector>

#include "exchange/texts/rtf_looks.h"
#include "platform/files/letter_pages.h"
#include "text/stories/story_codes.h"

namespace fv {

class RtfText {
 public:
  explicit RtfText(const RtfLooks& looks) : looks_(looks) {}

  int page = 0;  // of letters whose font tells none

  // For all that comes next. The mark of a list waits for the text behind it and looks like that.
  void begin(const RtfLetters& letters, bool isMark);

  void write(std::string_view letters);
  void writeByte(std::uint8_t byte);  // of the font's page
  void writeUnit(char32_t unit);      // of UTF-16
  void put(char32_t letter);
  void putLineBreak();
  void putIndexMark(std::string_view text);  // letters of stories

  struct Run {
    std::size_t start = 0;
    RtfLetters letters;
  };
  const std::vector<StoryWord>& words() const { return words_; }
  const std::vector<Run>& runs() const { return runs_; }
  bool hasMark() const { return !mark_.empty(); }
  std::size_t markWords() const { return markWords_; }  // with which the paragraph begins
  bool empty() const { return words_.empty() && mark_.empty(); }
  void clear();

 private:
  void putCode(std::uint8_t code);

  const RtfLooks& looks_;
  std::vector<StoryWord> words_;
  std::vector<Run> runs_;
  std::vector<StoryWord> mark_;
  std::size_t markWords_ = 0;
  std::vector<StoryWord>* into_ = &words_;

  std::map<int, LetterPage> pages_;
  LetterPage* letters_ = nullptr;  // of the font
  bool hasSigns_ = false;          // the font has
  bool betweenBytes_ = false;
  char32_t firstHalf_ = 0;
  HyphenMark nextMark_ = HyphenMark::None;
};

}  // namespace fv
