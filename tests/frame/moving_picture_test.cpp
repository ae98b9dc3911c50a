#include "frame/dialog_kit/moving_picture.h"

#include <gtest/gtest.h>

#include <string>

#include "platform/graphics/image_surface.h"
#include "platform/testing/test_application.h"

namespace fv {
namespace {

// Four columns: a red, a green, a blue and a black one.
Image columns() {
  Image picture(4, 4, 32);
  for (int y = 0; y < 4; ++y) {
    picture.setColor(0, y, {255, 0, 0});
    picture.setColor(1, y, {0, 255, 0});
    picture.setColor(2, y, {0, 0, 255});
    picture.setColor(3, y, Black);
  }
  return picture;
}

Image plain(Color color) {
  Image picture(4, 4, 32);
  picture.fill(color);
  return picture;
}

class MovingPictureTest : public testing::Test, protected TestApplication {
 protected:
  // What stands in the second row, by its letters: r, g, b, k for black, w for white.
  std::string seen(int width = 4) const {
    Image screen(width, 4, 32);
    screen.fill(White);
    picture.paint(*makeImageSurface(screen), {0, 0, width, 4});
    std::string letters;
    for (int x = 0; x < width; ++x) {
      const Color color = screen.color(x, 1);
      letters += color == White       ? 'w'
                 : color == Black     ? 'k'
                 : color.red == 255   ? 'r'
                 : color.green == 255 ? 'g'
                 : color.blue == 255  ? 'b'
                                      : '?';
    }
    return letters;
  }
  // All frames until it has arrived, or as many as that.
  std::string film(int most = 20, int width = 4) {
    seen(width);
    std::string frames;
    for (int i = 0; i < most; ++i) {
      const bool arrived = picture.advance() == 0;
      frames += (i > 0 ? " " : "") + seen(width);
      if (arrived) return frames + ".";
    }
    return frames;
  }
  MovingPicture picture;
};

TEST_F(MovingPictureTest, SlidesGoTheirWay) {
  const struct {
    PictureMove move;
    MoveOptions options;
    int width;
    std::string_view frames;
  } cases[] = {
      {PictureMove::Left, {.fromOutside = true}, 4, "wwww wwwr wwrg wrgb rgbk."},
      {PictureMove::Right, {.step = 3, .fromOutside = true}, 4, "wwww gbkw rgbk."},
      {PictureMove::Right, {.leaves = true}, 4, "rgbk wrgb wwrg wwwr wwww."},
      {PictureMove::Left, {.uncovers = true}, 4, "wwww wwwk wwbk wgbk rgbk."},
      {PictureMove::Left, {}, 2, "rg gb bk."},  // longer than the room: one part after the other
      {PictureMove::Left, {}, 4, "rgbk."},
      {PictureMove::Left,
       {.step = 2, .passes = 3, .turns = true, .fromOutside = true},
       6,
       "wwwwww wwwwrg wwrgbk wwwwww bkwwww rgbkww wwwwww wwwwrg wwrgbk."},
      // One that fills the room comes in strips: this row with the first pass
      {PictureMove::Left, {.step = 4, .passes = 2, .fromOutside = true}, 4, "wwww rgbk rgbk rgbk."},
  };
  for (const auto& [move, options, width, frames] : cases) {
    picture.bring(columns(), move, options);
    EXPECT_EQ(film(20, width), frames);
  }
}

TEST_F(MovingPictureTest, OneWithoutEndRunsOnWithoutAGap) {
  picture.bring(columns(), PictureMove::Left, {.step = 2, .endless = true});
  EXPECT_EQ(film(6), "rgbk bkrg rgbk bkrg rgbk bkrg");
}

TEST_F(MovingPictureTest, AFadeGetsStrongerUntilItIsWhole) {
  picture.bring(plain(Black), PictureMove::Fade, {.background = plain(White), .step = 2, .firstInterval = 700});
  seen();
  EXPECT_EQ(picture.advance(), 700);
  int frames = 1;
  for (int interval = 50; interval != 0; ++frames) {
    EXPECT_EQ(interval, 50);
    interval = picture.advance();
  }
  EXPECT_EQ(frames, 51);
  EXPECT_EQ(seen(), "kkkk");
}

TEST_F(MovingPictureTest, BoxesGrowAndShrinkInTurn) {
  int made = 0;
  picture.bring(plain({255, 0, 0}), PictureMove::GrowingBox, {.next = [&] {
                  return plain(++made == 1 ? Color{0, 255, 0} : Color{0, 0, 255});
                }});
  EXPECT_EQ(film(9), "wwww wrrw rrrr rrrr grrg gggg gggg gbbg bbbb");
}

TEST_F(MovingPictureTest, AFilmKeepsItsTimeAndEnds) {
  Picture film;
  film.frames = {{plain({255, 0, 0}), 40}, {plain({0, 255, 0}), 0}};
  film.repeats = 2;
  picture.play(film);
  EXPECT_EQ(seen(), "rrrr");
  for (const int milliseconds : {40, 100, 40, 0, 0}) EXPECT_EQ(picture.advance(), milliseconds);
  EXPECT_EQ(seen(), "gggg");

  film.frames = {{plain(Black), 100}, {plain({255, 0, 0}), 100}};
  film.repeats = 0;
  picture.play(film);
  for (const std::string_view frame : {"kkkk", "rrrr", "kkkk"}) {
    EXPECT_EQ(picture.advance(), 100);
    EXPECT_EQ(seen(), frame);
  }
}

TEST_F(MovingPictureTest, ALargerOneIsShownWholeASmallerOneInTheMiddle) {
  Image large(40, 40, 32);
  large.fill({0, 0, 255});
  picture.show(large);
  EXPECT_EQ(seen(6), "wbbbbw");
  picture.show(columns());
  EXPECT_EQ(seen(8), "wwrgbkww");
  EXPECT_EQ(picture.advance(), 0);
}

}  // namespace
}  // namespace fv
