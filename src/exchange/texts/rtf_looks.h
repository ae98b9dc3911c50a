// How letters and paragraphs of Rich Text Format look, and what that is in a story.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "exchange/texts/rtf_words.h"
#include "platform/graphics/types.h"
#include "text/stories/text_state.h"

namespace fv {

class ImportedStyles;
struct ImportedStyle;

struct RtfLetters {
  std::int32_t font = -1;  // its number in the document, as that of the color; -1 the document's usual one
  std::int32_t color = 0;
  std::int16_t halfPoints = 24;
  std::int16_t style = 0;  // TextStyleFlags
  TextCase letterCase = TextCase::Normal;
  std::int16_t spacing = 0;  // twips, as the shift
  std::int16_t shift = 0;
  std::int8_t raised = 0;   // 1 as a small figure, -1 lowered
  std::uint8_t hidden = 0;  // one bit for each reason
  friend bool operator==(const RtfLetters&, const RtfLetters&) = default;
};

struct RtfShape {  // of a paragraph; twips
  std::int32_t style = 0;
  TextAlignment alignment = TextAlignment::Left;
  std::int16_t firstIndent = 0;
  std::int16_t leftIndent = 0;
  std::int16_t rightIndent = 0;
  std::int16_t above = 0;
  std::int16_t below = 0;
  std::int16_t lineSpacing = 0;
  bool spacingIsMultiple = false;
  bool inTable = false;
  TabTable tabs;
  friend bool operator==(const RtfShape&, const RtfShape&) = default;
};

// Text of a hanging paragraph goes on at its left side behind the mark.
TabTable tabsOf(const RtfShape& shape);

class RtfLooks {
 public:
  // The styles take the colors; without them there are none.
  RtfLooks(const std::optional<ImportedStyle>& inPlace, std::shared_ptr<ImportedStyles> styles);

  // With nothing said about them.
  RtfLetters plainLetters;
  RtfShape plainShape;

  // False for words that say nothing about a look.
  bool apply(const RtfWord& word, const RtfToken& token, RtfLetters& letters, RtfShape& shape);
  TextAttributes of(const RtfLetters& letters, const RtfShape& shape);

  void readFonts(RtfTokens& tokens);
  void readColors(RtfTokens& tokens);

  struct Font {
    int page = 0;  // of its letters; 0 that of the document
    bool hasSigns = false;
    std::optional<FontId> face;
  };
  const Font& font(std::int32_t number) const;

  std::int32_t usualFont = -1;
  std::int32_t hyphenationZone = -1;

 private:
  void addFont(std::int32_t number, const std::string& name, int family, int charset, int page);
  ColorValue color(std::int32_t number);

  bool keepsLook_;
  const std::shared_ptr<ImportedStyles> styles_;
  TextAttributes base_;
  std::map<std::int32_t, Font> fonts_;
  struct DocumentColor {
    std::optional<Color> color;       // none: that of all text
    std::optional<ColorValue> value;  // since it was first used
  };
  std::vector<DocumentColor> colors_;
  TabStop nextStop_;
};

}  // namespace fv
