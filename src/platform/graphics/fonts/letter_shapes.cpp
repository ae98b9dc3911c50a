/*
 * Turns a font and a device mapping into one matrix, outlines letters through it, and keeps their
 * coverage pictures for reuse. A caller gets a style, asks the store for that style's set, then
 * takes masks from the set. The byte count is checked only when a set is asked for, so masks of
 * the current set stay put while a text is drawn.
 */
#include "platform/graphics/fonts/letter_shapes.h"

#include <array>
#include <cmath>
#include <numbers>

#include "platform/graphics/fonts/glyph_outlines.h"
#include "platform/graphics/pixels/coverage.h"

namespace fv {

constexpr double MissingItalic = 12;  // degrees

static Matrix turned(double degrees) { return Matrix::rotation(degrees); }

LetterStyle letterStyle(const Font& font, const Matrix& mapping) {
  LetterStyle style;
  style.face = &fontCatalog().match(font.family, font.weight, font.italic);
  style.thick = font.weight >= 600 && !style.face->bold();
  // The slant is made up only where the face is not italic itself. At 12 degrees the lean is about
  // 0.21, so a point 10 above the baseline moves 2.1 along it.
  const double slant = font.slant + (font.italic && !style.face->italic() ? MissingItalic : 0);
  const double lean = std::tan(std::clamp(slant, -85.0, 85.0) * std::numbers::pi / 180);
  style.letters = Matrix{font.widthScale, 0, -lean, 1, 0, 0}.then(turned(font.angle)).then(mapping);
  // Without the place, the same letters anywhere on the device share one set of masks.
  style.letters.dx = style.letters.dy = 0;
  return style;
}

PointF letterStep(const Font& font, double advance) { return turned(font.angle).map({advance, 0}); }

Path letterShape(const LetterStyle& style, double size, char32_t character) {
  constexpr Matrix Flip{1, 0, 0, -1, 0, 0};
  // Outlines have y up but the style has y down, so the matrix is flipped on both sides and the
  // points once more below.
  auto outline = glyphOutline(*style.face, character, size, Flip.then(style.letters).then(Flip));
  if (!outline) return {};
  Path path = std::move(outline->path);
  for (PointF& p : path.points) p.y = -p.y;
  if (style.thick && !path.empty()) {
    Path second = path;
    // A second copy, shifted along the baseline by a thirtieth of the size: 1 at size 30. Where
    // both overlap, the winding rule keeps the ink.
    const PointF by = style.letters.map({size / 30, 0});
    for (PointF& p : second.points) p = {p.x + by.x, p.y + by.y};
    path.add(second);
  }
  return path;
}

struct LetterMasks::Set {
  LetterStyle style;
  double size;
  std::array<std::unique_ptr<LetterMask>, 256 * 4> common;  // Latin letters on a whole line
  std::unordered_map<std::uint32_t, std::unique_ptr<LetterMask>> others;
};

// The file's index and the thickening are left out; keys that differ in them alone share a hash
// and are told apart by comparison.
std::size_t LetterMasks::KeyHash::operator()(const Key& key) const {
  std::size_t hash = std::hash<std::string>()(key.file);
  for (const double v : {key.size, key.letters.a, key.letters.b, key.letters.c, key.letters.d}) {
    hash = hash * 1000003 ^ std::hash<double>()(v);
  }
  return hash;
}

void LetterMasks::reset(std::size_t mostBytes) {
  sets_.clear();
  bytes_ = 0;
  mostBytes_ = mostBytes;
}

LetterMasks::Set& LetterMasks::set(const LetterStyle& style, double size) {
  if (bytes_ > mostBytes_) reset(mostBytes_);
  std::unique_ptr<Set>& set = sets_[{style.face->file(), style.face->fileIndex(), size, style.letters, style.thick}];
  if (!set) {
    set = std::make_unique<Set>();
    set->size = size;
    bytes_ += sizeof(Set);
  }
  set->style = style;  // the catalogue may have opened the same file anew
  return *set;
}

const LetterMask& LetterMasks::mask(Set& set, char32_t character, int quarterX, int quarterY) {
  // Letter 65 at quarter 3 is number 263 of the common ones. All others leave 16 numbers to each
  // character, for four quarters each way.
  std::unique_ptr<LetterMask>& mask =
      character < 256 && quarterY == 0
          ? set.common[character * 4 + std::size_t(quarterX)]
          : set.others[std::uint32_t(character) * 16 + std::uint32_t(quarterY * 4 + quarterX)];
  if (mask) return *mask;
  mask = std::make_unique<LetterMask>();
  const Path shape = letterShape(set.style, set.size, character);
  if (!shape.empty()) {
    constexpr int Most = 1 << 16;
    Rect box = pixelsOf(boxOf(shape.points), {-Most, -Most, Most, Most});
    // A shift of up to three quarters can reach one pixel further right and down.
    ++box.right, ++box.bottom;  // for the quarters
    Coverage coverage(box);
    coverage.add(shape, Matrix::translation(quarterX / 4.0, quarterY / 4.0));
    *mask = {box.left, box.top, box.width(), box.height(),
             std::vector<std::uint8_t>(std::size_t(box.width()) * std::size_t(box.height()))};
    coverage.forEachRow(FillRule::Winding, true, [&](int y, std::span<const CoveredRun> runs) {
      std::uint8_t* row = mask->cover.data() + std::size_t(y - box.top) * std::size_t(box.width());
      for (const CoveredRun& run : runs) std::fill_n(row + run.x - box.left, run.length, run.cover);
    });
  }
  // A letter without an outline is kept too, as an empty mask, and is not looked up again.
  bytes_ += sizeof(LetterMask) + 32 + mask->cover.size();
  return *mask;
}

LetterMasks& letterMasks() {
  static LetterMasks masks;
  return masks;
}

}  // namespace fv
