/*
 * Merges the fonts of an old file into a table with one entry for each face and rewrites stories
 * to use it. The constructor builds the table and remembers where each old face number went;
 * convertStory looks fonts up there, moves bold and italic from font numbers into Style codes and
 * changes letters. It also marks entries as used and may add one, so table() and isTold() give
 * their final answers only after the last story.
 */
#include "docfile/flat/old_fonts.h"

#include <algorithm>
#include <cstdint>
#include <iterator>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <utility>

#include "platform/graphics/fonts/font_catalog.h"
#include "shared/settings.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "text/stories/story_codes.h"

namespace fv {

namespace {

enum ConversionFlags : std::uint32_t { KeptByOldName = 1, UsedInText = 2 };

// The letters from 128 on had an order of their own: quotes, a dash, daggers, a bullet, a trade mark and wide spaces.
constexpr std::uint8_t LettersFrom128[] = {147, 148, 150, 134, 135, 149, 153, 141, 142, 143, 144};

// The list covers 128 to 138, so 131 becomes 134. The upper byte of the word is carried over.
StoryWord presentLetter(StoryWord word) {
  const int old = (word & 0xFF) - 128;
  return old >= 0 && old < int(std::size(LettersFrom128)) ? StoryWord((word & 0xFF00) | LettersFrom128[old]) : word;
}

// The settings may name the face that has taken the place of an old one.
std::optional<std::string> presentFace(const std::string& old) {
  static constexpr std::string_view Section = "FVFontMapInfo";
  for (const std::string& name : SettingNames(Section)) {
    if (sameText(name, old)) return ReadSetting(Section, name);
  }
  return std::nullopt;
}

}  // namespace

OldFonts::OldFonts(FontTable stored) {
  for (FontEntry& old : stored.entries) {
    // If a name consists of marks alone, the search gives npos and the whole name goes.
    old.name.erase(0, old.name.find_first_not_of("?*"));  // marks of fonts that were missing
    const std::optional<std::string> present = presentFace(old.name);
    old.name = present.value_or(old.name);
    const auto same = [&old](const FontEntry& entry) { return sameText(entry.name, old.name); };
    const auto entry = std::ranges::find_if(table_.entries, same);
    // For a new face the search ends at the end of the table, and that index is where push_back
    // puts the entry below. A face number that comes twice keeps its first place.
    places_.emplace(old.faceNumber, std::size_t(entry - table_.entries.begin()));
    if (entry != table_.entries.end()) {
      entry->flags |= old.flags & FontFlags::Styles;
      continue;
    }
    table_.entries.push_back({.name = old.name,
                              .faceNumber = old.faceNumber,
                              .flags = std::uint16_t(old.flags & FontFlags::Styles),
                              .conversionFlags = present || fontCatalog().has(old.name) ? 0u : KeptByOldName});
    table_.highestFaceNumber = std::max(table_.highestFaceNumber, old.faceNumber);
  }
}

FontEntry& OldFonts::entryOf(FontId font) {
  // The face number is the font divided by 4, so fonts 20 to 23 all mean face 5. A number the
  // table lacks is given to Times New Roman and remembered, so the next use finds it at once. The
  // returned reference holds only until the table grows again.
  const auto [place, isNew] = places_.emplace(font / 4, table_.entries.size());
  if (isNew) {  // the table lacks it
    const std::string name(LoadStringRes(StringId::TimesNewRoman));
    const auto entry = std::ranges::find(table_.entries, name, &FontEntry::name);
    place->second = std::size_t(entry - table_.entries.begin());
    if (entry == table_.entries.end()) {
      table_.entries.push_back({.name = name, .faceNumber = NextFreeFaceNumber(table_)});
      table_.highestFaceNumber = std::max(table_.highestFaceNumber, table_.entries.back().faceNumber);
    }
  }
  return table_.entries[place->second];
}

void OldFonts::convertStory(std::vector<StoryWord>& words) {
  std::vector<StoryWord> story;
  story.reserve(words.size() + 2);
  // Bold and italic were said by the number of the font, by a code, or by both.
  int byFont = 0, byCode = 0, written = 0;
  const auto presentFont = [this](FontId old) {
    if (std::int16_t(old) < 0) return old;  // that of the text
    FontEntry& entry = entryOf(old);
    entry.stylesUsed |= 1 << FontIdStyle(old);
    entry.conversionFlags |= UsedInText;
    return FontId(entry.faceNumber * 4);
  };

  for (std::size_t i = 0; i < words.size();) {
    // An item at the end may ask for more words than are left. It is cut there, and the checks for
    // length > 1 below keep a cut code from reaching behind the story.
    const std::size_t length = std::min(std::size_t(itemLength(words[i])), words.size() - i);
    const std::span item = std::span(words).subspan(i, length);
    const StoryCode code = isCodeWord(item[0]) ? codeOf(item[0]) : StoryCode::Null;
    if (isLetterWord(item[0])) item[0] = presentLetter(item[0]);
    if (code == StoryCode::Font && length > 1) {
      byFont = styleFlagsOf(FontIdStyle(item[1]));
      item[1] = presentFont(item[1]);
    }
    if (code == StoryCode::Style && length > 1) {
      byCode = item[1];
      written = byCode | byFont;
      item[1] = StoryWord(written);
    }
    const bool isLook = code != StoryCode::Null && storyCodeInfo(code).styleBit >= 0;
    // After a Font code in bold, written still lacks bold, so a Style code with the union goes in
    // before the next letter at the latest. Codes with a style bit pass without it. The limit
    // keeps room for the two new words and all that are still to come; when space runs out, the
    // text is kept and the added style is not.
    if (!isLook && written != (byCode | byFont) && story.size() + words.size() - i < StoryWords::MaxWords - 2) {
      written = byCode | byFont;
      story.insert(story.end(), {codeWord(int(StoryCode::Style), 1), StoryWord(written)});
    }
    story.insert(story.end(), item.begin(), item.end());
    i += length;
  }
  words = std::move(story);
}

// UsedInText is set by convertStory, so before any story this is false for every table.
bool OldFonts::isTold() const {
  return std::ranges::any_of(table_.entries, [](const FontEntry& entry) {
    return (entry.conversionFlags & KeptByOldName) && (entry.conversionFlags & UsedInText);
  });
}

}  // namespace fv
