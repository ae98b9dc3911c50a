// What the words of a story say: codes by name, marks on letters and spaces, classes of letters, and the check of words
// that come from outside.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <functional>

#include "model/stories/story_words.h"

namespace fv {

using FontId = std::uint16_t;  // face number x 4 + style

// Names with a number are kept for other programs' sake: they are read and written, and nothing here depends on them.
enum class StoryCode : std::uint8_t {
  Null = 0,
  StoryStart = 1,
  TextStart = 2,  // end of the leading codes
  StoryEnd = 3,
  Code11 = 11,
  Code12 = 12,
  Code21 = 21,
  Code22 = 22,
  Code23 = 23,
  Code24 = 24,
  Code41 = 41,
  Break = 61,  // its argument is a BreakKind
  Separator = 81,
  Code91 = 91,
  Code92 = 92,
  TabStop = 93,  // position; kind and leader
  TabInterval = 94,
  Field = 95,  // length of its text, which follows; kind; variant

  Color = 101,  // 32 bits, as SecondColor
  Pattern = 102,
  Tint = 103,
  SecondColor = 104,
  Font = 111,
  Style = 112,
  Case = 113,
  Size = 114,
  EffectiveWidth = 115,  // these two and 141 are worked out and never written
  EffectiveLeading = 116,
  Shift = 117,
  ColumnWidth = 118,
  Slant = 119,
  Code141 = 141,
  Code142 = 142,
  WidthMode = 143,
  WidthPercent = 144,
  WidthLength = 145,
  LeadingSource = 146,
  LeadingMode = 147,
  LeadingPercent = 148,
  LeadingLength = 149,
  PairKerning = 150,
  Code151 = 151,
  LetterSpacing = 152,  // amount; 1 before the width is scaled, 2 after
  Alignment = 153,
  Hyphenation = 154,
  Code155 = 155,
  Bullet = 156,
  DropCap = 157,
  Hyperlink = 158,
  Condition = 159,

  Code181 = 181,
  Code182 = 182,
  WordSpace = 183,         // these six in percent of the width size; this one in justified text
  NaturalWordSpace = 184,  // and this one in ragged text
  LeastWordSpace = 185,
  LastLineWordSpace = 186,
  HyphenationLeastWord = 187,
  HyphenationLeastStart = 188,
  HyphenationLeastEnd = 189,
  GreatestWordSpace = 190,
  HyphenationZone = 191,
  Code192 = 192,
  Code193 = 193,
  FirstIndent = 221,  // of each pair, both are added
  FirstIndent2 = 222,
  LeftIndent = 223,
  LeftIndent2 = 224,
  RightIndent = 225,
  RightIndent2 = 226,
  Code227 = 227,
  Code228 = 228,
  Code229 = 229,
  SpaceBelowPercent = 230,
  SpaceBelowLength = 231,
  SpaceBelowMode = 232,
  Rotation = 251,
  Code252 = 252,
};

enum class BreakKind : std::int16_t {
  ParagraphStart = 1,
  ParagraphEnd = 2,
  StoryStart = 4,  // in front of the story's first code, in old files
  Line = 5,        // these four end a line only; the last three set it right, centred and spread
  LineRight = 6,
  LineCentered = 7,
  LineSpread = 8,
  Cut = 9,  // the paragraph goes on in the next text object
};

struct StoryCodeInfo {
  std::int8_t arguments = -1;  // -1: no such code
  bool attribute = false;
  bool repeats = false;       // may stand twice between two letters
  std::int8_t styleBit = -1;  // in the AttributeMask
};
const StoryCodeInfo& storyCodeInfo(StoryCode code);
StoryCodeInfo GetStoryCodeInfo(StoryCode code);  // reports an unknown one

constexpr StoryCode codeOf(StoryWord word) { return StoryCode(word & 0xFF); }
constexpr bool isCode(StoryWord word, StoryCode code) { return isCodeWord(word) && codeOf(word) == code; }

// The break code at a place; BreakKind() without one.
inline BreakKind breakAt(const StoryWords& words, int place) {
  const bool named = isCode(words[place], StoryCode::Break) && codeArguments(words[place]) > 0;
  return named && place + 1 < words.size() ? BreakKind(words[place + 1]) : BreakKind();
}
constexpr bool endsLine(BreakKind kind) {
  return kind == BreakKind::ParagraphEnd || (kind >= BreakKind::Line && kind <= BreakKind::Cut);
}

// ---- Letters and spaces

struct WordMarks {
  enum : StoryWord {
    Respelled = 0x0300,      // letters: how composition changed the spelling of the word
    Hyphen = 0x0C00,         // letters: a HyphenMark
    Cursor = 0x1000,         // any word: where the text cursor stood before a new layout
    LineStart = 0x2000,      // letters and spaces: the only stored result of composition
    CodeFromStyle = 0x2000,  // codes
  };
};

enum class HyphenMark : std::uint8_t {
  None = 0,
  Automatic = 1,  // a line broke in front of this letter
  Never = 2,      // on a word's first letter
  Point = 3,      // set by the user
};
constexpr HyphenMark hyphenMark(StoryWord letter) { return HyphenMark(letter >> 10 & 3); }
constexpr StoryWord withHyphenMark(StoryWord letter, HyphenMark mark) {
  return StoryWord((letter & ~WordMarks::Hyphen) | int(mark) << 10);
}

constexpr bool isLetterWord(StoryWord word) { return (word & 0xC000) == 0; }
constexpr bool isSpaceWord(StoryWord word) { return (word & 0xC000) == 0x4000; }

enum class SpaceKind : std::int16_t { Special100 = 100, Space = 101, Special102 = 102, Tab = 103 };
constexpr StoryWord spaceWord(SpaceKind kind) { return StoryWord(0x4000 | (int(kind) - 100) << 10); }
constexpr bool isTabWord(StoryWord word) { return (word & 0xCC00) == 0x4C00; }
// The letter or space begins a line that no break code in front of it begins.
constexpr bool isLineStartWord(StoryWord word) { return !(word & 0x8000) && (word & WordMarks::LineStart); }

// A letter, a space or a tab as a word, and back: a tab as 9, other spaces as 32.
constexpr StoryWord textWord(std::uint8_t character) {
  return character == ' ' ? spaceWord(SpaceKind::Space) : character == '\t' ? spaceWord(SpaceKind::Tab) : character;
}
constexpr std::uint8_t textCharacter(StoryWord word) {
  return isLetterWord(word) ? std::uint8_t(word) : isTabWord(word) ? '\t' : ' ';
}

// Letters that show nothing but a width of their own: that of a comma, the em, and that of a digit.
struct WideSpaces {
  enum : std::uint8_t { Comma = 141, Em = 143, Digit = 144 };
};
// Where there are no such widths they are shown as ordinary spaces.
constexpr std::uint8_t plainCharacter(StoryWord word) {
  const std::uint8_t character = textCharacter(word);
  const bool wide = character == WideSpaces::Comma || character == WideSpaces::Em || character == WideSpaces::Digit;
  return wide ? ' ' : character;
}

enum class CharacterClass : std::uint8_t { Control = 0, Blank = 1, Capital = 3, Small = 4, Digit = 5, Other = 6 };
extern const std::array<CharacterClass, 256> CharacterClasses;
inline CharacterClass characterClass(std::uint8_t character) { return CharacterClasses[character]; }
inline bool isLetter(std::uint8_t character) {
  const CharacterClass is = characterClass(character);
  return is == CharacterClass::Capital || is == CharacterClass::Small;
}

// ---- Whole stories

// Calls use(code, place) for each code, with the place of its first argument.
template <class Use>
void forEachStoryCode(const StoryWords& words, Use use) {
  for (int i = 0; i < words.size(); i += itemLength(words[i])) {
    if (isCodeWord(words[i])) use(codeOf(words[i]), i + 1);
  }
}

// The place of the code that ends the leading ones.
template <class Words>
std::int32_t leadingEnd(const Words& words) {
  const std::int32_t last = std::int32_t(words.size()) - 1;
  std::int32_t i = 0;
  while (i < last && !isCode(words[i], StoryCode::TextStart)) i += itemLength(words[i]);
  return std::min(i, last);
}

// The kinds of the fields in a story, one bit each; 0 without fields.
int StoryFieldKinds(const StoryWords& words);

// Words that were read or pasted: a story is cut behind its last sound word and ended there; one without any becomes
// the three base words. False when something had to be mended.
bool repairStory(StoryWords& words);

}  // namespace fv
