#include "platform/graphics/image_surface.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <random>

#include "round_fonts.h"

using namespace fv;

namespace {

struct Sheet {
  explicit Sheet(int width = 60, int height = 40, int bits = 32) : image(width, height, bits) {
    image.fill(White);
    surface = makeImageSurface(image, {96, [this](const Rect& r) { touched = touched.united(r); }});
  }
  // Bounds of all pixels that are not white.
  Rect inked() const {
    Region region;
    for (int y = 0; y < image.height(); ++y) {
      for (int x = 0; x < image.width(); ++x) {
        if (!(image.color(x, y) == White)) region = region.united(Rect{x, y, x + 1, y + 1});
      }
    }
    return region.bounds();
  }
  double ink() const {  // in whole pixels
    double sum = 0;
    for (int y = 0; y < image.height(); ++y) {
      for (int x = 0; x < image.width(); ++x) sum += (255 - image.color(x, y).green) / 255.0;
    }
    return sum;
  }
  // Dark pixels as a picture of letters.
  std::string text() const {
    std::string rows;
    for (int y = 0; y < image.height(); ++y) {
      for (int x = 0; x < image.width(); ++x) rows += image.color(x, y).green < 128 ? '#' : '.';
      rows += '\n';
    }
    return rows;
  }

  Image image;
  Region touched;
  std::unique_ptr<Surface> surface;
};

const Brush BlackBrush = Brush::solid(Black);

}  // namespace

TEST(ImageSurface, StraightLinesCoverWholePixels) {
  struct Case {
    PointF from, to;
    double width;
    Rect covers;
  };
  for (const Case& c : {
           Case{{10, 5}, {20, 5}, 1, {10, 5, 20, 6}},  // without its last pixel
           Case{{20, 5}, {10, 5}, 1, {11, 5, 21, 6}},
           Case{{10, 5}, {10, 15}, 1, {10, 5, 11, 15}},
           Case{{10, 5}, {20, 5}, 0, {10, 5, 20, 6}},
           Case{{10, 5}, {20, 5}, 2, {10, 4, 20, 6}},
           Case{{10, 5}, {20, 5}, 3, {10, 4, 20, 7}},
       }) {
    Sheet sheet;
    sheet.surface->line(c.from, c.to, {PenStyle::Solid, Black, c.width});
    EXPECT_EQ(sheet.inked(), c.covers);
    EXPECT_EQ(sheet.ink(), c.covers.width() * c.covers.height());
  }
}

TEST(ImageSurface, PenStaysInsideItsRectangle) {
  Sheet sheet(8, 7);
  sheet.surface->rectangle({1, 1, 7, 6}, {}, Brush::none());
  EXPECT_EQ(sheet.text(),
            "........\n"
            ".######.\n"
            ".#....#.\n"
            ".#....#.\n"
            ".#....#.\n"
            ".######.\n"
            "........\n");
}

TEST(ImageSurface, RoundAndSlantedSidesAreSmooth) {
  Sheet sheet;
  Path circle;
  circle.addEllipse({5.2, 5.7, 35.2, 35.7});
  sheet.surface->path(circle, Pen::none(), BlackBrush);
  EXPECT_NEAR(sheet.ink(), 225 * std::numbers::pi, 1);
  Sheet half;
  half.surface->fillRect({10.5, 10, 20, 20}, BlackBrush);
  EXPECT_EQ(half.image.color(10, 15).red, 127);
}

TEST(ImageSurface, OnlyCentresCountInPicturesOfOneBit) {
  Sheet sheet(6, 5, 1);
  const PointF triangle[] = {{0, 0}, {5, 0}, {0, 5}};
  sheet.surface->polygon(triangle, Pen::none(), BlackBrush);
  EXPECT_EQ(sheet.text(), "####..\n###...\n##....\n#.....\n......\n");
}

TEST(ImageSurface, MarksDrawnTwiceAreGone) {
  RoundFonts fonts;
  for (const PenRule rule : {PenRule::NotXor, PenRule::Mark}) {
    Sheet sheet;
    std::mt19937 random(3);
    for (int y = 0; y < 40; ++y) {
      for (int x = 0; x < 60; ++x) sheet.image.setColor(x, y, Color::fromValue(random()));
    }
    const Image before = sheet.image;
    sheet.surface->setRule(rule);
    for (int time = 0; time < 2; ++time) {
      Path oval;
      oval.addEllipse({3, 3, 50, 33});
      sheet.surface->path(oval, {PenStyle::Dashed, {10, 200, 30}, 3}, Brush::solid({90, 0, 200, 100}));
      sheet.surface->rectangle({10, 10, 40, 30}, {}, BlackBrush);
      sheet.surface->text({5, 30}, U"abc", std::vector<double>{9, 9, 9}, {}, {200, 100, 0});
      EXPECT_EQ(sheet.image == before, time == 1);
    }
  }
}

TEST(ImageSurface, ClipsNestAndComeBack) {
  Sheet sheet(9, 6);
  Surface& s = *sheet.surface;
  EXPECT_EQ(s.save(), 1);
  s.clipRect({1, 1, 8, 5});
  EXPECT_EQ(s.save(), 2);
  s.clipRect({3, 2, 5, 4}, ClipMode::Exclude);
  Path path;
  path.addRect({0, 0, 7, 9});
  s.clipPath(path, FillRule::Winding);
  EXPECT_EQ(s.clipBox(), (Rect{1, 1, 7, 5}));
  EXPECT_FALSE(s.isVisible({3, 2, 5, 4}));
  EXPECT_TRUE(s.isVisible({3, 2, 6, 4}));
  s.fillRect({0, 0, 9, 6}, BlackBrush);
  EXPECT_EQ(sheet.text(),
            ".........\n"
            ".######..\n"
            ".##..##..\n"
            ".##..##..\n"
            ".######..\n"
            ".........\n");
  s.resetClip(2);
  EXPECT_EQ(s.clipBox(), (Rect{1, 1, 8, 5}));
  s.restore(1);
  EXPECT_EQ(s.clipBox(), (Rect{0, 0, 9, 6}));
  EXPECT_EQ(s.save(), 1);
}

TEST(ImageSurface, BlitsFollowTheirTruthTable) {
  // Source and target go through all four pairs of black and white.
  Image source(4, 1, 1);
  source.setBit(2, 0, true), source.setBit(3, 0, true);
  struct Case {
    BlitRule rule;
    const char* result;
  };
  for (const Case& c :
       {Case{BlitRule::SourceCopy, "##.."}, Case{BlitRule::SourceAnd, "###."}, Case{BlitRule::SourceInvert, "#..#"},
        Case{BlitRule::NotSourceInvert, ".##."}, Case{BlitRule::SourcePaint, "#..."}, Case{BlitRule::Whiteness, "...."},
        Case{BlitRule::DestinationInvert, ".#.#"}, Case{BlitRule::PatternThroughSource, "###."}}) {
    for (const int bits : {1, 32}) {
      Sheet sheet(4, 1, bits);
      sheet.image.setColor(0, 0, Black), sheet.image.setColor(2, 0, Black);
      BlitStyle style;
      style.rule = c.rule;
      sheet.surface->image({0, 0, 4, 1}, source, {0, 0, 4, 1}, style);
      EXPECT_EQ(sheet.text(), std::string(c.result) + "\n") << std::hex << unsigned(c.rule) << " at " << bits;
    }
  }
}

TEST(ImageSurface, PicturesAreMirroredTurnedAndMasked) {
  Image picture(3, 2, 32);
  picture.fill(White);
  picture.setColor(0, 0, Black);
  picture.setColor(1, 0, Black);
  const Rect whole{0, 0, 3, 2};
  Sheet sheet(9, 4);
  sheet.surface->image({3, 0, 0, 2}, picture, whole);
  sheet.surface->image({3, 2, 6, 0}, picture, whole);
  sheet.surface->setMapping(Matrix::rotation(90).then(Matrix::translation(6, 3)));
  sheet.surface->image({0, 0, 3, 2}, picture, whole);
  EXPECT_EQ(sheet.text(), ".##......\n...##.#..\n......#..\n.........\n");

  Image mask(3, 2, 1);
  mask.setBit(1, 0, true);
  Sheet masked(4, 2);
  masked.surface->maskedImage({0, 0, 3, 2}, picture, mask, whole);
  EXPECT_EQ(masked.text(), ".#..\n....\n");

  Image red(40, 40, 32), left(40, 40, 1);  // black where it is left out, as metafiles have it
  red.fill(Black);
  for (int y = 0; y < 40; ++y) {
    for (int x = 0; x < 25; ++x) red.setColor(x, y, {255, 0, 0}), left.setBit(x, y, true);
  }
  Sheet smaller(4, 4);
  smaller.surface->maskedImage({0, 0, 4, 4}, red, left, {0, 0, 40, 40});
  for (int x = 0; x < 4; ++x) EXPECT_GE(smaller.image.color(x, 1).red, 250) << "no dark edge at " << x;
}

TEST(ImageSurface, LettersStandAtTheirAdvances) {
  RoundFonts fonts;
  Font font;
  font.size = 10;
  Sheet one, three;
  one.surface->text({4, 30}, U"n", std::vector<double>{10}, font, Black);
  three.surface->text({4, 30}, U"nnn", std::vector<double>{17, 13.25, 10}, font, Black);
  const Rect letter = one.inked();
  ASSERT_FALSE(letter.empty());
  for (int y = letter.top; y < letter.bottom; ++y) {
    for (int x = letter.left; x < letter.right; ++x) {
      EXPECT_EQ(three.image.color(x, y), one.image.color(x, y));
      EXPECT_EQ(three.image.color(x + 17, y), one.image.color(x, y));
    }
  }
  EXPECT_NEAR(three.ink(), 3 * one.ink(), 0.5);
  // Turned by a right angle, text runs upwards.
  Sheet turned;
  font.angle = 90;
  turned.surface->text({30, 36}, U"nn", std::vector<double>{17, 10}, font, Black);
  EXPECT_LE(turned.inked().right, 31);
  EXPECT_LT(turned.inked().top, 36 - 17);
}

TEST(ImageSurface, TellsWhichPixelsMayHaveChanged) {
  RoundFonts fonts;
  Sheet sheet;
  Surface& s = *sheet.surface;
  const auto check = [&](auto draw) {
    sheet.image.fill(White);
    sheet.touched = {};
    draw();
    EXPECT_EQ(Region(sheet.inked()).without(sheet.touched), Region());
    EXPECT_LT(sheet.touched.bounds().width(), 40);
  };
  check([&] { s.line({3, 3}, {20, 30}, {PenStyle::Solid, Black, 4}); });
  check([&] { s.text({5, 20}, U"nn", std::vector<double>{9, 9}, {}, Black); });
  check([&] { s.patternBlit({5, 5, 12, 12}, {}, BlitRule::Blackness); });
}

// Outlines from damaged files and far zooms.
TEST(ImageSurface, SurvivesFarAndSenselessPoints) {
  Sheet sheet;
  const double far = 1e15, none = std::nan("");
  const PointF wide[] = {{-far, -far}, {far, -far}, {far, far}, {-far, far}};
  sheet.surface->polygon(wide, {}, BlackBrush);
  EXPECT_EQ(sheet.ink(), 60 * 40);
  const PointF beside[] = {{far, 2}, {2 * far, 2}, {2 * far, 30}};
  sheet.surface->polygon(beside, {}, BlackBrush);
  const PointF senseless[] = {{none, 3}, {far, none}, {2, 2}};
  sheet.surface->polygon(senseless, {}, BlackBrush);
  sheet.surface->image({-far, -far, far, far}, sheet.image, {0, 0, 60, 40});
  sheet.surface->clipRect({none, none, none, none});
}
