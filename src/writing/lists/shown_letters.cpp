#include "writing/lists/shown_letters.h"

#include <algorithm>

#include "text/stories/story_codes.h"

namespace fv {

std::string lettersOf(const TextData& text, const TextItem& item) {
  if (item.kind == TextItem::LineBreak || item.kind == TextItem::Space) return " ";
  std::string letters;
  if (!item.isText()) return letters;
  for (std::int32_t i = item.first; i < item.end; i += itemLength(text.words[i])) {
    if (!(text.words[i] & 0x8000)) letters += char(std::max(plainCharacter(text.words[i]), std::uint8_t(' ')));
  }
  return letters;
}

std::string lettersIn(const TextData& text, const WordPlace& place) {
  std::string letters;
  for (const TextItem& item : textItems(text)) {
    if (item.first >= place.first && item.end <= place.end) letters += lettersOf(text, item);
  }
  return letters;
}

}  // namespace fv
