#include "text/stories/codes_in_force.h"

#include <algorithm>

#include "model/objects/object_lists.h"
#include "model/publication.h"
#include "model/stories/story_hyperlinks.h"
#include "text/stories/letter_scan.h"
#include "text/stories/text_attributes.h"

namespace fv {

// The column width belongs to the text object, and three values are worked out.
static bool carries(StoryCode code) {
  const StoryCodeInfo& info = storyCodeInfo(code);
  return info.styleBit >= 0 && info.arguments > 0 && code != StoryCode::ColumnWidth &&
         code != StoryCode::EffectiveWidth && code != StoryCode::EffectiveLeading && code != StoryCode::Code141;
}

CodesInForce::CodesInForce(const PageObject* text, std::int32_t end)
    : text_(text), words_(text->as<TextData>()->words), defaults_(defaultText(text).attributes) {
  last_.fill(-1);
  const StoryWord* const all = words_.data();
  end = std::min(end, words_.size());
  std::int32_t lastCode = -1;
  for (std::int32_t i = 0; i < end; i += itemLength(all[i])) {
    const std::int32_t behindText = behindLetters(all, i, end);
    if (behindText > i) {
      lastLetter_ = behindText - 1;
      if ((i = behindText) == end) break;
    }
    lastCode = i;
    if (!isCodeWord(all[i])) continue;
    const StoryCode code = codeOf(all[i]);
    if (code == StoryCode::TextStart && textStart_ < 0) textStart_ = i + 1;
    if (code == StoryCode::TabStop) tabStops_.push_back(i);
    if ((code == StoryCode::TabInterval || carries(code)) && i + itemLength(all[i]) <= words_.size()) {
      last_[int(code)] = i;
      codes_.push_back(code);
    }
  }
  lastItem_ = std::max(lastLetter_, lastCode);
}

CodesInForce::Value CodesInForce::value(StoryCode code) const {
  const std::int32_t place = last_[int(code)];
  if (place < 0) {
    if (code == StoryCode::TabInterval) return {{{StoryWord(TabTable().interval)}, 1}, true};
    return {attributeArguments(defaults_, code), true};
  }
  Value value;
  value.arguments.count = std::min<int>(codeArguments(words_[place]), int(value.arguments.words.size()));
  std::copy_n(words_.data() + place + 1, value.arguments.count, value.arguments.words.begin());
  value.fromStyle = place < textStart_ || textStart_ < 0 || words_[place] & WordMarks::CodeFromStyle;
  return value;
}

std::uint16_t CodesInForce::linkOf(const Value& value) {
  return value.arguments.count > 0 ? value.arguments.words[0] : TextAttributes::NoHyperlink;
}

std::vector<StoryWord> codesBetween(const CodesInForce& from, const CodesInForce& to) {
  std::vector<StoryWord> words;
  std::vector<StoryCode> codes = from.codes_;
  codes.insert(codes.end(), to.codes_.begin(), to.codes_.end());
  std::ranges::sort(codes);
  codes.erase(std::unique(codes.begin(), codes.end()), codes.end());

  // Tab stops only add up.
  constexpr int TabStopWords = 3;
  const auto stopsAlike = [&](std::int32_t known, std::int32_t other) {
    const StoryWord* stop = from.words_.data() + known;
    return std::equal(stop, stop + TabStopWords, to.words_.data() + other);
  };
  const std::size_t known = from.tabStops_.size();
  if (to.tabStops_.size() > known &&
      std::equal(from.tabStops_.begin(), from.tabStops_.end(), to.tabStops_.begin(), stopsAlike)) {
    for (std::size_t i = known; i < to.tabStops_.size(); ++i) {
      const StoryWord* stop = to.words_.data() + to.tabStops_[i];
      words.insert(words.end(), stop, stop + TabStopWords);
    }
  }

  HyperlinkTable& links = publicationOf(from.text_)->hyperlinks;
  for (const StoryCode code : codes) {
    const CodesInForce::Value before = from.value(code), after = to.value(code);
    const auto linkOf = CodesInForce::linkOf;
    if (before == after) continue;
    if (code == StoryCode::Hyperlink && leadAlike(links, linkOf(before), linkOf(after))) continue;
    words.push_back(codeWord(int(code), after.arguments.count) |
                    StoryWord(after.fromStyle ? WordMarks::CodeFromStyle : 0));
    const std::span<const StoryWord> arguments = after.arguments;
    words.insert(words.end(), arguments.begin(), arguments.end());
  }
  return words;
}

}  // namespace fv
