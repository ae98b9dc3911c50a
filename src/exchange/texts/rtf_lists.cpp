#include "exchange/texts/rtf_lists.h"

#include <algorithm>
#include <optional>
#include <span>
#include <string>
#include <utility>

#include "text/stories/story_codes.h"

namespace fv {

static bool isSign(char letter) { return !isLetter(std::uint8_t(letter)) && !(letter >= '0' && letter <= '9'); }

static std::optional<BulletFormat> formatOf(const std::string& mark, ListCount& count) {
  const ListCount before = std::exchange(count, {});
  if (mark.empty()) return std::nullopt;
  BulletFormat format{.font = FontOfParagraph};
  if (mark.size() == 1 && isSign(mark.front())) {
    format.kind = BulletKind::Bulleted;
    format.character = std::uint8_t(mark.front());
    return format;
  }
  if (isSign(mark.back())) format.punctuation = std::uint8_t(mark.back());
  using B = BulletKind;
  for (const int style : {0, int(B::Letters), B::Letters | B::UpperCase, int(B::Roman), B::Roman | B::UpperCase}) {
    const int number = before.style == style ? before.number + 1 : 1;
    format.kind = std::int16_t(B::Numbered | style);
    if (numberText(format, number) != mark) continue;
    count = {std::int16_t(number), std::int16_t(style)};
    return format;
  }
  return std::nullopt;
}

void RtfLists::read(ImportedParagraph& paragraph, std::size_t markWords, const RtfShape& shape) {
  static constexpr int UsualIndent = 360;
  std::string mark;
  if (markWords < paragraph.text.size()) {
    for (const StoryWord word : std::span(paragraph.text).first(markWords)) {
      if (isLetterWord(word)) mark += char(textCharacter(word));
    }
  }
  std::optional<BulletFormat> format = formatOf(mark, count_);
  if (!format) return;
  paragraph.text.erase(paragraph.text.begin(), paragraph.text.begin() + std::ptrdiff_t(markWords));
  TextAttributes& look = paragraph.look;
  if (look.firstIndent < 0) {
    look.leftIndent = std::int16_t(std::max(look.leftIndent + look.firstIndent, 0));
    look.firstIndent = 0;
  }
  format->allLinesIndent = shape.firstIndent < 0 ? std::int16_t(-shape.firstIndent) : std::int16_t(UsualIndent);
  format->firstLineIndent = std::int16_t(-look.firstIndent);
  look.bullet = *format;
  // The stop behind the mark.
  TabTable& tabs = paragraph.tabs;
  const auto stops = tabs.stops.begin(), last = stops + tabs.count;
  const auto kept = std::remove_if(stops, last, [&](const TabStop& each) { return each.position == shape.leftIndent; });
  std::fill(kept, last, TabStop{});
  tabs.count = std::int16_t(kept - stops);
}

}  // namespace fv
