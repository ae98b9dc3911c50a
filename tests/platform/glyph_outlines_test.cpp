#include "platform/graphics/fonts/glyph_outlines.h"

#include <gtest/gtest.h>

#include <cmath>

#include "round_fonts.h"

namespace fv {

using Step = Path::Step;

TEST(GlyphOutlines, LettersComeAtTheSizeOfTheDevice) {
  const RoundFonts fonts;
  const FontFace& face = fontCatalog().match("Round Widths");
  const GlyphOutline a = *glyphOutline(face, 'a', 200);
  EXPECT_EQ(a.path.steps, (std::vector<Step>{Step::Move, Step::Line, Step::Line, Step::Line, Step::Close}));
  EXPECT_EQ(a.path.points, (std::vector<PointF>{{10, 0}, {10, 140}, {90, 140}, {90, 0}}));
  EXPECT_EQ(a.corner, (Point{10, 140}));
  EXPECT_EQ(a.size, (Size{80, 140}));
  EXPECT_DOUBLE_EQ(a.advance, 100);

  // A quarter turn counter-clockwise: what was up points left.
  const GlyphOutline turned = *glyphOutline(face, 'a', 200, {0, 1, -1, 0, 0, 0});
  EXPECT_EQ(turned.corner, (Point{-140, 90}));
  EXPECT_EQ(turned.size, (Size{140, 80}));
  EXPECT_DOUBLE_EQ(turned.advance, 100);

  const GlyphOutline blank = *glyphOutline(face, ' ', 200);
  EXPECT_TRUE(blank.path.empty());
  EXPECT_DOUBLE_EQ(blank.advance, 50);
}

TEST(GlyphOutlines, CurvesAreQuadraticArcs) {
  const RoundFonts fonts;
  const GlyphOutline o = *glyphOutline(fontCatalog().match("Round Widths"), 'o', 1000);
  EXPECT_EQ(std::count(o.path.steps.begin(), o.path.steps.end(), Step::Quad), 4);
  EXPECT_EQ(o.size, (Size{400, 700}));

  // A font of cubic curves.
  fontCatalog().useFiles({});
  const GlyphOutline cubic = *glyphOutline(fontCatalog().match("Nimbus Sans"), 'o', 100);
  EXPECT_EQ(std::count(cubic.path.steps.begin(), cubic.path.steps.end(), Step::Cubic), 0);
  EXPECT_GE(std::count(cubic.path.steps.begin(), cubic.path.steps.end(), Step::Quad), 8);
  EXPECT_EQ(cubic.size, (Size{48, 57}));  // in the file from 36, -23 to 510, 539 of 1000
}

}  // namespace fv
