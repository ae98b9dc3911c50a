#include "text/stories/attribute_changes.h"

#include "text/fonts/font_table.h"
#include "text/stories/code_interpreter.h"
#include "text/stories/story_writing.h"

namespace fv {

std::span<const StoryCode> attributeCodes() {
  using C = StoryCode;
  static constexpr C Codes[] = {
      C::Color,
      C::SecondColor,
      C::Pattern,
      C::Tint,
      C::Font,
      C::Style,
      C::Case,
      C::Size,
      C::Shift,
      C::ColumnWidth,
      C::Slant,
      C::Code142,
      C::LeadingSource,
      C::WidthMode,
      C::WidthPercent,
      C::WidthLength,
      C::LeadingMode,
      C::LeadingPercent,
      C::LeadingLength,
      C::PairKerning,
      C::Code151,
      C::LetterSpacing,
      C::Alignment,
      C::Hyphenation,
      C::Code155,
      C::Code181,
      C::Code182,
      C::WordSpace,
      C::NaturalWordSpace,
      C::LeastWordSpace,
      C::LastLineWordSpace,
      C::HyphenationLeastWord,
      C::HyphenationLeastStart,
      C::HyphenationLeastEnd,
      C::GreatestWordSpace,
      C::HyphenationZone,
      C::Code192,
      C::Code193,
      C::FirstIndent,
      C::FirstIndent2,
      C::LeftIndent,
      C::LeftIndent2,
      C::RightIndent,
      C::RightIndent2,
      C::Code229,
      C::SpaceBelowPercent,
      C::SpaceBelowLength,
      C::SpaceBelowMode,
      C::Rotation,
      C::Code252,
      C::Bullet,
      C::DropCap,
      C::Hyperlink,
      C::Condition,
  };
  return Codes;
}

CodeArguments attributeArguments(const TextAttributes& a, StoryCode code) {
  const auto words = [](auto... values) { return CodeArguments{{StoryWord(values)...}, int(sizeof...(values))}; };
  if (const AttributeField field = attributeField(code)) return words(a.*field);
  switch (code) {
    case StoryCode::Color:
      return words(a.color >> 16, a.color);
    case StoryCode::SecondColor:
      return words(a.secondColor >> 16, a.secondColor);
    case StoryCode::Font:
      return words(FontIdFace(a.font));
    case StoryCode::LetterSpacing:
      return words(a.letterSpacing, a.letterSpacingMode);
    case StoryCode::Bullet: {
      const BulletFormat& b = a.bullet;
      return words(b.kind, b.kind & 2 ? b.punctuation : b.character, b.font, b.size, b.allLinesIndent,
                   b.firstLineIndent);
    }
    case StoryCode::DropCap:
      return words(a.dropCap.flags, a.dropCap.font, a.dropCap.distance, a.dropCap.lines);
    case StoryCode::Hyperlink:
      return words(a.hyperlink);
    case StoryCode::Rotation:
      return words(a.rotation);
    default:
      return {};
  }
}

template <class Use>
static void forEachChange(const TextAttributes* before, const TextAttributes& after, Use use) {
  for (StoryCode code : attributeCodes()) {
    const CodeArguments arguments = attributeArguments(after, code);
    if (!before || arguments != attributeArguments(*before, code)) use(code, arguments);
  }
}

std::vector<StoryWord> attributeChanges(const TextAttributes* before, const TextAttributes& after) {
  std::vector<StoryWord> words;
  forEachChange(before, after, [&words](StoryCode code, const CodeArguments& arguments) {
    words.push_back(codeWord(int(code), arguments.count));
    words.insert(words.end(), arguments.words.begin(), arguments.words.begin() + arguments.count);
  });
  return words;
}

std::vector<StoryWord> tabCodes(const TabTable& tabs) {
  std::vector<StoryWord> words;
  for (int i = 0; i < tabs.count; ++i) {
    const TabStop& stop = tabs.stops[i];
    if (i > 0 && stop.position == tabs.stops[i - 1].position) continue;
    words.insert(words.end(), {codeWord(int(StoryCode::TabStop), 2), StoryWord(stop.position),
                               StoryWord(int(stop.kind) << 8 | stop.leader)});
  }
  const std::int16_t interval = tabs.interval > 0 ? tabs.interval : TabTable().interval;
  words.insert(words.end(), {codeWord(int(StoryCode::TabInterval), 1), StoryWord(interval)});
  return words;
}

}  // namespace fv
