// Letters as they stand on a device, for every kind of surface: the face that shows a font, and how its letters are
// sized, slanted and turned.
#pragma once

#include <memory>
#include <unordered_map>

#include "platform/graphics/fonts/font_catalog.h"
#include "platform/graphics/surface.h"

namespace fv {

struct LetterStyle {
  const FontFace* face = nullptr;
  Matrix letters;      // from a letter drawn at the font's size, y down, to device pixels around its origin
  bool thick = false;  // the family has no bold face, so a regular one is thickened
};

LetterStyle letterStyle(const Font& font, const Matrix& mapping);

// Where each letter starts, one place more for the end: in the coordinates of the call.
PointF letterStep(const Font& font, double advance);

// To be filled by the winding rule. Device pixels from the letter's origin, y down.
Path letterShape(const LetterStyle& style, double size, char32_t character);

// A letter as a picture of how much each pixel is covered.
struct LetterMask {
  int left = 0, top = 0;  // of the picture, from the pixel that holds the origin
  int width = 0, height = 0;
  std::vector<std::uint8_t> cover;
};

// Letters drawn before, of all surfaces, up to a limit of memory.
class LetterMasks {
 public:
  struct Set;  // of one style

  Set& set(const LetterStyle& style, double size);
  // At a place that is given in quarters of a pixel, 0 to 3 each way. Good until the next call of set.
  const LetterMask& mask(Set& set, char32_t character, int quarterX, int quarterY);
  // Forgets all of them; from now on they take about so many bytes at most.
  void reset(std::size_t mostBytes);

 private:
  struct Key {
    std::string file;
    int fileIndex;
    double size;
    Matrix letters;
    bool thick;
    bool operator==(const Key&) const = default;
  };
  struct KeyHash {
    std::size_t operator()(const Key& key) const;
  };

  std::unordered_map<Key, std::unique_ptr<Set>, KeyHash> sets_;
  std::size_t bytes_ = 0;
  std::size_t mostBytes_ = 32 << 20;
};

LetterMasks& letterMasks();

}  // namespace fv
