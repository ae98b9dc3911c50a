#include "platform/graphics/metafiles/metafile_text.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "platform/graphics/fonts/font_catalog.h"

namespace fv {

namespace {

using State = MetafileCanvas::State;

constexpr double LargestEm = 100'000;  // device pixels
constexpr double WidestLetters = 50;   // against their own width

PointF moved(PointF point, PointF way, double length) { return {point.x + way.x * length, point.y + way.y * length}; }

Matrix withoutPlace(const Matrix& matrix) { return {matrix.a, matrix.b, matrix.c, matrix.d, 0, 0}; }

// How the letters lie on the surface.
struct LetterAxes {
  PointF across, down;  // a logical unit along the line, and away from its top
  double stretch = 0;   // how long the first of them is
  double upright = 0;   // and how high letters of one unit are

  bool canBeDrawn() const { return stretch > 0 && upright > 0 && std::isfinite(stretch) && std::isfinite(upright); }
};

// They keep upright where the page counts upwards; only the world's own turns and slants reach them.
LetterAxes letterAxes(const Matrix& world, const Matrix& page, double angle) {
  const Matrix letters = Matrix::scaling(std::abs(page.a), std::abs(page.d)).then(Matrix::rotation(angle)).then(world);
  LetterAxes axes{letters.map({1, 0}), letters.map({0, 1})};
  axes.stretch = std::hypot(axes.across.x, axes.across.y);
  axes.upright = std::abs(letters.determinant()) / axes.stretch;
  return axes;
}

double emOf(const LogicalFont& font, const FontMetrics& metrics, const Matrix& page) {
  constexpr double UsualEm = 16;  // device pixels
  if (font.height < 0) return -font.height;
  if (font.height > 0) return font.height * metrics.emHeight / std::max(1, metrics.height());
  return UsualEm / std::max(1e-6, std::abs(page.d));
}

Font fontOf(const LogicalFont& wanted, const FontMetrics& metrics, double em, const LetterAxes& axes) {
  const auto& [across, down, stretch, upright] = axes;
  Font font;
  font.family = wanted.family;
  font.weight = wanted.weight;
  font.italic = wanted.italic;
  font.size = em * upright;
  font.widthScale = stretch / upright;
  if (wanted.width != 0) font.widthScale *= std::abs(wanted.width) * metrics.emHeight / (metrics.averageWidth * em);
  font.widthScale = std::clamp(font.widthScale, 1 / WidestLetters, WidestLetters);
  font.angle = std::atan2(-across.y, across.x) * 180 / std::numbers::pi;
  const double lean = -(down.x * across.x + down.y * across.y) / stretch / upright;
  font.slant = std::abs(lean) < 1e-6 ? 0 : std::atan(lean) * 180 / std::numbers::pi;
  return font;
}

void setLetters(PlacedText& placed, const LogicalText& text, const State& state, const FontFace& face, double stretch) {
  placed.characters = text.characters;
  for (std::size_t i = 0; i < placed.characters.size(); ++i) {
    char32_t& character = placed.characters[i];
    if (state.font.symbol && character < 256) character += 0xF000;
    const double own = face.advance(character) * placed.font.size * placed.font.widthScale;
    const double extra = (state.extraSpacing + (character == ' ' ? state.extraBlank : 0)) * stretch;
    placed.advances.push_back(i < text.advances.size() ? text.advances[i] * stretch : own + extra);
    placed.length += placed.advances.back();
  }
}

void align(PlacedText& placed, PointF at, unsigned alignment) {
  const unsigned side = alignment & MetafileCanvas::Center;
  const bool centred = side == MetafileCanvas::Center, endsThere = side == MetafileCanvas::Right;
  placed.start = moved(at, placed.along, centred ? -placed.length / 2 : endsThere ? -placed.length : 0);
  placed.next = centred ? at : moved(at, placed.along, endsThere ? -placed.length : placed.length);
  if ((alignment & MetafileCanvas::Baseline) == MetafileCanvas::Baseline) return;
  const bool standsThere = alignment & MetafileCanvas::Bottom;
  placed.start = moved(placed.start, placed.below, standsThere ? -placed.descent : placed.ascent);
}

}  // namespace

Path PlacedText::band(double top, double bottom) const {
  const PointF a = moved(start, below, top), b = moved(start, below, bottom);
  Path shape;
  shape.addPolygon({a, moved(a, along, length), moved(b, along, length), b});
  return shape;
}

std::optional<PlacedText> placeText(const LogicalText& text, const State& state, const Matrix& toSurface,
                                    double pixel) {
  const Matrix world = withoutPlace(state.world), page = world.inverted().then(withoutPlace(toSurface));
  const LetterAxes axes = letterAxes(world, page, state.font.angle);
  if (!axes.canBeDrawn()) return std::nullopt;

  const FontFace& face = fontCatalog().match(state.font.family, state.font.weight, state.font.italic);
  const FontMetrics& metrics = face.metrics();
  PlacedText placed{.font = fontOf(state.font, metrics, emOf(state.font, metrics, page), axes)};
  if (!(placed.font.size * std::max(1.0, placed.font.widthScale) < LargestEm * pixel)) return std::nullopt;
  placed.along = {axes.across.x / axes.stretch, axes.across.y / axes.stretch};
  placed.below = {-placed.along.y, placed.along.x};
  placed.ascent = placed.font.size * metrics.ascent / metrics.emHeight;
  placed.descent = placed.font.size * metrics.descent / metrics.emHeight;
  setLetters(placed, text, state, face, axes.stretch);
  align(placed, toSurface.map((state.align & MetafileCanvas::MovesPoint) ? state.point : text.at), state.align);
  return placed;
}

}  // namespace fv
