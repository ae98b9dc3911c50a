// Fonts for a PostScript file: of every face only the letters that the pages show, as outlines without hints.
#pragma once

#include <array>
#include <map>
#include <string>
#include <vector>

#include "platform/graphics/fonts/letter_shapes.h"

namespace fv {

class EmbeddedFonts {
 public:
  struct Letter {
    int font = -1;  // its name is "F" and the number
    std::uint8_t code = 0;
    double advance = 0;  // in ems, as the file has it
  };
  // The letters of a text in one style, in order.
  void letters(const LetterStyle& style, std::u32string_view characters, std::vector<Letter>& found);

  std::size_t count() const { return fonts_.size(); }
  // The definition of a font, ready to stand in a file, once all its letters are known.
  std::string definition(int font) const;

 private:
  struct Face {
    std::string file;
    int fileIndex = 0;
    bool thick = false;
    auto operator<=>(const Face&) const = default;
  };
  struct Outline {
    char32_t character = 0;
    double advance = 0;  // in units of the letters' em
    Path path;           // y upwards
  };
  struct EmbeddedFont {
    std::array<int, 256> outlineOfCode;  // -1: free
    std::vector<Outline> outlines;
    std::string name;  // by which other programs list it
  };
  struct KnownFace {
    std::vector<int> fonts;
    std::array<Letter, 256> latin;
    std::map<char32_t, Letter> others;
  };
  Letter add(KnownFace& face, const LetterStyle& style, char32_t character);

  std::map<Face, KnownFace> faces_;
  std::vector<EmbeddedFont> fonts_;
};

}  // namespace fv
