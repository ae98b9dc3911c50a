#include "exchange/texts/rtf_text.h"

#include <algorithm>
#include <string>
#include <utility>

#include "platform/files/code_page.h"
#include "shared/index_marks.h"
#include "shared/story_letters.h"
#include "text/stories/smart_quotes.h"

namespace fv {

void RtfText::begin(const RtfLetters& letters, bool isMark) {
  static constexpr std::size_t MostPages = 64;
  const RtfLooks::Font& font = looks_.font(letters.font);
  const int number = pages_.size() > MostPages ? 0 : font.page ? font.page : page;
  letters_ = &pages_.try_emplace(number, number).first->second;
  hasSigns_ = font.hasSigns;
  into_ = isMark ? &mark_ : &words_;
  if (isMark) return;
  if (runs_.empty() || runs_.back().letters != letters) runs_.push_back({words_.size(), letters});
  const auto mark = std::ranges::find_if(mark_, [](StoryWord word) { return isLetterWord(word); });
  if (words_.empty()) markWords_ = std::size_t(mark_.end() - mark);
  words_.insert(words_.end(), mark, mark_.end());  // headings may have a tab alone
  mark_.clear();
}

void RtfText::clear() {
  words_.clear();
  runs_.clear();
  markWords_ = 0;
}

// ---- From pages to letters

// Signs of fonts that hold no letters, as far as other fonts have them; the marks of lists, most of all.
static char32_t letterOfSign(std::uint8_t sign) {
  static constexpr std::pair<std::uint8_t, char32_t> Letters[] = {{0x6D, U'µ'}, {0xA2, U'\u2032'}, {0xA3, U'\u2264'},
                                                                  {0xB0, U'°'}, {0xB1, U'±'},      {0xB3, U'\u2265'},
                                                                  {0xB4, U'×'}, {0xB8, U'÷'}};
  if (sign <= '@') return sign;
  const auto letter = std::ranges::find(Letters, sign, &std::pair<std::uint8_t, char32_t>::first);
  return letter == std::end(Letters) ? U'•' : letter->second;
}

void RtfText::write(std::string_view letters) {
  if (hasSigns_ || betweenBytes_) {
    for (const char letter : letters) writeByte(std::uint8_t(letter));
    return;
  }
  for (const char letter : letters) {
    const auto byte = std::uint8_t(letter);
    if (byte >= 0x80) {
      writeByte(byte);
    } else if (byte == '"' || byte == '\'' || nextMark_ != HyphenMark::None) {
      putCode(byte);
    } else if (byte >= ' ' || byte == '\t') {
      into_->push_back(textWord(byte));
    }
  }
}

void RtfText::writeByte(std::uint8_t byte) {
  if (hasSigns_) return put(letterOfSign(byte));
  const std::optional<char32_t> letter = letters_->take(byte);
  betweenBytes_ = !letter;
  if (letter) put(*letter);
}

void RtfText::writeUnit(char32_t unit) {
  const bool isFirstHalf = unit >= 0xD800 && unit < 0xDC00, isSecondHalf = unit >= 0xDC00 && unit < 0xE000;
  const char32_t first = std::exchange(firstHalf_, isFirstHalf ? unit : 0);
  if (isSecondHalf && first) put(0x10000 + ((first - 0xD800) << 10) + (unit - 0xDC00));
  if (!isFirstHalf && !isSecondHalf) put(unit);
}

// ---- From letters to the story

void RtfText::put(char32_t letter) {
  static constexpr char32_t FirstSign = 0xF000, LastSign = 0xF0FF, FirstAccent = 0x300, LastAccent = 0x36F,
                            LineSeparator = 0x2028;
  if (letter == SoftHyphen) {
    nextMark_ = HyphenMark::Point;
  } else if (letter == LineSeparator) {
    putLineBreak();
  } else if (letter >= FirstSign && letter <= LastSign) {
    put(letterOfSign(std::uint8_t(letter)));
  } else if (const auto code = codeOfCharacter(letter)) {
    putCode(*code);
  } else {
    std::u32string letters(1, letter);
    const bool isAccent = letter >= FirstAccent && letter <= LastAccent;
    if (isAccent && !into_->empty() && isLetter(textCharacter(into_->back()))) {
      letters.insert(letters.begin(), characterOfCode(textCharacter(into_->back())));
      into_->pop_back();
    }
    for (const char each : lettersForStory(letters)) putCode(std::uint8_t(each));
  }
}

void RtfText::putCode(std::uint8_t code) {
  if (code < ' ' && code != '\t') return;
  const bool behindText = !into_->empty() && !(into_->back() & 0x8000);
  const std::uint8_t before = behindText ? textCharacter(into_->back()) : std::uint8_t(' ');
  for (const char letter : typingOptions().smartQuotes ? SmartQuoteConvert(code, before) : std::string{char(code)}) {
    const StoryWord word = textWord(std::uint8_t(letter));
    const HyphenMark mark = std::exchange(nextMark_, HyphenMark::None);
    into_->push_back(isLetterWord(word) ? withHyphenMark(word, mark) : word);
  }
}

void RtfText::putLineBreak() {
  if (into_ == &mark_) return;
  words_.insert(words_.end(), {codeWord(int(StoryCode::Break), 1), StoryWord(BreakKind::Line)});
}

void RtfText::putIndexMark(std::string_view text) {
  words_.insert(words_.end(), {codeWord(int(StoryCode::Condition), 1), StoryWord(IndexCondition)});
  for (const char letter : text) words_.push_back(textWord(std::uint8_t(letter)));
  words_.insert(words_.end(), {codeWord(int(StoryCode::Condition), 1), StoryWord(0)});
}

}  // namespace fv
