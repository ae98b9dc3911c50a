#include "platform/graphics/fonts/font_catalog.h"

#include <gtest/gtest.h>

#include "platform/files/code_page.h"
#include "round_fonts.h"

namespace fv {

TEST(Fonts, WidthsAreThoseOfThePrintedFontsTheyStandInFor) {
  struct Case {
    const char* family;
    int weight;
    char letter;
    int width;  // of the printer's font of that name, in hundredths of the em
  };
  for (const Case& c : std::initializer_list<Case>{{"Arial", 400, 'a', 56},
                                                   {"Arial", 400, 'W', 94},
                                                   {"Arial", 700, 'a', 56},
                                                   {"Arial", 700, 'f', 33},
                                                   {"Times New Roman", 400, 'm', 78},
                                                   {"Times New Roman", 700, 'W', 100},
                                                   {"Times New Roman", 400, char(0x96), 50},
                                                   {"Courier New", 400, 'i', 60},
                                                   {"Symbol", 400, 'a', 63}}) {
    const FontFace& face = fontCatalog().match(c.family, c.weight);
    EXPECT_EQ(face.widths()[std::uint8_t(c.letter)], c.width) << c.family << " " << int(std::uint8_t(c.letter));
    EXPECT_EQ(face.family(), c.family);
  }
  EXPECT_LT(fontCatalog().match("Times New Roman").kerning('A', 'V'), 0);
  EXPECT_EQ(fontCatalog().match("Courier New").kerningPairs().size(), 0u);
}

TEST(Fonts, FamiliesOfferTheirStyles) {
  const RoundFonts fonts;
  FontCatalog& catalog = fontCatalog();
  EXPECT_EQ(catalog.families(), std::vector<std::string>{"Round Widths"});
  std::vector<int> styles;
  for (const FontFace* face : catalog.faces("round widths")) styles.push_back(face->style());
  EXPECT_EQ(styles, (std::vector<int>{0, 1, 2, 3}));
  EXPECT_TRUE(catalog.faces("Arial").empty());
  EXPECT_EQ(catalog.match("Nowhere", 650, true).style(), 3);

  const FontFace& face = catalog.match("Round Widths");
  EXPECT_EQ(face.widths()['m'], 80);
  EXPECT_EQ(face.widths()[0x80], 50);  // the euro sign
  EXPECT_EQ(face.widths()[0x81], 50);  // no letter: the font's own sign for that
  const std::vector<KerningPair> pairs(face.kerningPairs().begin(), face.kerningPairs().end());
  EXPECT_EQ(pairs, (std::vector<KerningPair>{{'A', 'V', -10}, {'T', 'o', -10}, {'V', 'A', -10}}));
  EXPECT_EQ(face.kerning('V', 'A'), -10);
  EXPECT_EQ(face.kerning('A', 'A'), 0);
  EXPECT_EQ(face.metrics().height(), 1000);
  EXPECT_EQ(face.metrics().internalLeading(), 0);
}

TEST(Fonts, SymbolFontsShowSignsByCode) {
  const FontFace& symbol = fontCatalog().match("Symbol");
  EXPECT_EQ(symbol.characterSet(), CharacterSet::Symbol);
  EXPECT_EQ(symbol.character('a'), 0xF061u);
  EXPECT_NE(symbol.glyph(0xF061), 0u);
  EXPECT_EQ(symbol.glyph('a'), symbol.glyph(0xF061));
  EXPECT_EQ(fontCatalog().match("Arial").character(0x80), 0x20ACu);
}

TEST(Fonts, AnUnreadableFileStillMeasures) {
  const FontFace face("Gone", 400, false, "/nowhere.ttf", 0);
  EXPECT_EQ(face.widths()['a'], 50);
  EXPECT_TRUE(face.kerningPairs().empty());
  EXPECT_EQ(face.fontFile(), nullptr);
}

TEST(CodePage, LettersGoThereAndBack) {
  for (int code = 0; code < 256; ++code) EXPECT_EQ(codeOfCharacter(characterOfCode(std::uint8_t(code))), code);
  EXPECT_EQ(characterOfCode(0x9F), U'\u0178');
  EXPECT_EQ(codeOfCharacter(U'\u0141'), std::nullopt);
  const std::u32string text = U"a\u00E9\u20AC\U0001F600";
  EXPECT_EQ(charactersOfUtf8(utf8OfCharacters(text)), text);
  // Too long a form, a half of a pair, a cut letter, a stray byte.
  EXPECT_EQ(charactersOfUtf8("\xC0\x80|\xED\xA0\x80|\xE2\x82|\xFF"), U"\uFFFD|\uFFFD|\uFFFD|\uFFFD");
}

}  // namespace fv
