// One style of a family and the measures by which its text is set. They come from the font file alone, without hinting,
// so a line breaks alike on every screen, printer and machine.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <string>

struct FT_FaceRec_;

namespace fv {

enum class CharacterSet : std::uint8_t { Latin = 0, Symbol = 2 };  // stored values

// Upright measures in the units of the font's design, emHeight of them to the em.
struct FontMetrics {
  int emHeight = 1000;
  int ascent = 800;
  int descent = 200;  // downwards from the baseline
  int averageWidth = 500;
  int underlinePosition = -100;  // middle of the stroke, upwards from the baseline
  int underlineThickness = 50;
  int strikeoutPosition = 260;  // as these two
  int strikeoutThickness = 50;

  int height() const { return ascent + descent; }
  int internalLeading() const { return height() - emHeight; }
};

// Both are codes of the font's character set; the amount is in hundredths of the em.
struct KerningPair {
  std::uint8_t first = 0;
  std::uint8_t second = 0;
  std::int16_t amount = 0;
  friend bool operator==(const KerningPair&, const KerningPair&) = default;
};

// What stands in the font file is read when it is first asked for.
class FontFace {
 public:
  // The index is that of the face in a collection, as FreeType counts.
  FontFace(std::string family, int weight, bool italic, std::string file, int fileIndex);
  ~FontFace();
  FontFace(const FontFace&) = delete;
  FontFace& operator=(const FontFace&) = delete;

  const std::string& family() const { return family_; }
  int weight() const { return weight_; }  // 400 regular, 700 bold
  bool bold() const { return weight_ > 550; }
  bool italic() const { return italic_; }
  int style() const { return int(bold()) + 2 * int(italic_); }  // 0 regular, 1 bold, 2 italic, 3 both

  CharacterSet characterSet() const;
  const FontMetrics& metrics() const;

  // Advances of the 256 codes of the character set in hundredths of the em, and the pairs that stand closer or wider,
  // sorted by both codes.
  const std::array<std::uint16_t, 256>& widths() const;
  std::span<const KerningPair> kerningPairs() const;
  int kerning(std::uint8_t first, std::uint8_t second) const;

  // What a code shows in this face: a letter of the code page, or a sign of a symbol font (U+F000 and up).
  char32_t character(std::uint8_t code) const;
  std::uint32_t glyph(char32_t character) const;  // 0 when the face lacks it
  double advance(char32_t character) const;       // in ems, not rounded

  const std::string& file() const { return file_; }
  int fileIndex() const { return fileIndex_; }
  // The open file, for sources of this folder; whoever loads glyphs sets the size first. Null when it is unreadable.
  FT_FaceRec_* fontFile() const;

 private:
  struct Contents;
  Contents& contents() const;

  std::string family_;
  int weight_;
  bool italic_;
  std::string file_;
  int fileIndex_;
  mutable std::unique_ptr<Contents> contents_;
};

}  // namespace fv
