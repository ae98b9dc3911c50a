// The fonts of this computer: families, faces, stand-ins for missing ones, and the measures by which text is set. They
// come from the font files alone, without hinting, so a line breaks alike on every screen, printer and machine.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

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

// One style of a family. What stands in the font file is read when it is first asked for.
class FontFace {
 public:
  FontFace(std::string family, int weight, bool italic, std::string file, int fileIndex);
  ~FontFace();
  FontFace(const FontFace&) = delete;
  FontFace& operator=(const FontFace&) = delete;

  const std::string& family() const { return family_; }
  int weight() const { return weight_; }  // 400 regular, 700 bold
  bool bold() const { return weight_ > 550; }
  bool italic() const { return italic_; }
  // 0 regular, 1 bold, 2 italic, 3 both.
  int style() const { return int(bold()) + 2 * int(italic_); }

  CharacterSet characterSet() const;
  bool fixedPitch() const;
  bool serif() const;
  const FontMetrics& metrics() const;

  // Advances of the 256 codes of the character set, and the pairs that stand closer or wider, sorted by both codes.
  const std::array<std::uint16_t, 256>& widths() const;  // hundredths of the em
  std::span<const KerningPair> kerningPairs() const;
  int kerning(std::uint8_t first, std::uint8_t second) const;

  // What a code shows in this face: a letter of the code page, or a sign of a symbol font (U+F000 and up).
  char32_t character(std::uint8_t code) const;
  std::uint32_t glyph(char32_t character) const;  // 0 when the face lacks it
  double advance(char32_t character) const;       // in ems, not rounded

  const std::string& file() const { return file_; }
  int fileIndex() const { return fileIndex_; }  // of the face in a collection, as FreeType counts
  FT_FaceRec_* fontFile() const;                // the open file, for sources of this folder; null when it is unreadable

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

class FontCatalog {
 public:
  FontCatalog();
  ~FontCatalog();

  // Sorted without regard to case. "Arial", "Times New Roman", "Courier New" and "Symbol" are always among them, shown
  // by their stand-ins where this computer lacks them.
  const std::vector<std::string>& families();
  std::vector<const FontFace*> faces(std::string_view family);  // by style, then weight; empty for an unknown family
  bool has(std::string_view family);

  // The face nearest to the wish: of that family, else of the stand-in for a missing one. Never fails.
  const FontFace& match(std::string_view family, int weight = 400, bool italic = false);

  // Looks again after fonts were installed or removed. All faces given out before end here.
  void refresh();

  // From now on only these files count, so that tests measure the same everywhere; none brings the computer's back.
  void useFiles(std::vector<std::string> files);

 private:
  struct State;
  State& state();
  std::unique_ptr<State> state_;
  std::vector<std::string> files_;
};

// The one catalogue of this process. Nothing is read before the first question.
FontCatalog& fontCatalog();

}  // namespace fv
