/*
 * Draws two wide pictures by code, flowers in front of hills and a pattern of square tiles, and
 * writes each as an enhanced metafile. Both are painted from back to front, in points, on an area
 * of 480 by 120. Nothing is random: the lean of a stem, its green and the turn of a tile are
 * computed from positions, so each run draws the same. The garden takes its flowers from a list,
 * the office its tiles from two strings of letters.
 */
#include "calendar_pictures.h"

#include <cmath>
#include <cstddef>
#include <numbers>
#include <string>
#include <string_view>

#include "drawing.h"
#include "shared/paths.h"

// Wide calendars show only the middle of their height, so nothing that matters stands near the upper or lower edge.

namespace fv::samples {

namespace {

using std::numbers::pi;

constexpr double Width = 480, Height = 120;  // points

// ---- Garden

enum class Bloom { Daisy, Tulip, Poppy };
// The head stands at x and top, and the foot is worked out from x when the flower is drawn. The
// size is roughly half the width of the blossom.
struct Flower {
  Bloom bloom;
  double x, top, size;
  Color color;
};

// Ten petals stand 36 degrees apart, and each is two curves that leave the center and come back to
// it.
void drawDaisy(Surface& surface, PointF at, double size, Color color) {
  static constexpr int Petals = 10;
  for (int i = 0; i < Petals; ++i) {
    const double turn = 2 * pi * i / Petals;
    Path petal;
    petal.moveTo(at);
    // Angles are in radians and reach is a multiple of the size, so the whole blossom grows with
    // the size alone.
    const auto around = [&](double angle, double reach) {
      return PointF{at.x + size * reach * std::cos(angle), at.y + size * reach * std::sin(angle)};
    };
    petal.cubicTo(around(turn - 0.42, 0.8), around(turn - 0.3, 1.2), around(turn, 1.05));
    petal.cubicTo(around(turn + 0.3, 1.2), around(turn + 0.42, 0.8), at);
    // Even petals are slightly darker, which keeps neighbors apart where they overlap. This needs
    // an even number of petals, or the last and the first would look alike.
    fill(surface, petal, i % 2 ? color : mixed(color, rgb(0x6E86A8), 0.1));
  }
  // The disc comes last because it hides the point where all petals meet.
  fill(surface, disc(at, size * 0.36, size * 0.36), rgb(0xF2B441));
}

// The outlines are drawn around 0, 0 for a size of 10. At size 9 everything shrinks to 0.9, so the
// rim from -8 to 8 becomes 14.4 points wide.
void drawTulip(Surface& surface, PointF at, double size, Color color) {
  const Placed placed(surface, at, size / 10, size / 10);
  fill(surface, outline("M-8 -9C-3 -5 3 -5 8 -9C10 2 6 9 0 9C-6 9 -10 2 -8 -9Z"), color);
  fill(surface, outline("M0 -12C5 -7 6 3 0 9C-6 3 -5 -7 0 -12Z"), mixed(color, White, 0.25));
}

void drawPoppy(Surface& surface, PointF at, double size, Color color) {
  const Placed placed(surface, at, size / 10, size / 10);
  fill(surface, outline("M-12 -4C-11 -10 -5 -11 0 -9C5 -11 11 -10 12 -4C12 4 6 8 0 8C-6 8 -12 4 -12 -4Z"), color);
  fill(surface, outline("M-11 0C-6 -5 6 -5 11 0C9 6 5 8 0 8C-5 8 -9 6 -11 0Z"), mixed(color, Black, 0.12));
  fill(surface, disc({0, -1}, 2.8, 2.4), rgb(0x3A2430));
}

void drawFlower(Surface& surface, const Flower& flower) {
  // At most 5 points to either side. For x = 76 the lean is about 2.8, so the foot stands near
  // 73.2. The foot lies 4 points below the picture, which keeps the round end of the stem out of
  // sight.
  const double lean = 5 * std::sin(flower.x);
  const PointF foot{flower.x - lean, Height + 4}, head{flower.x, flower.top};
  Path stem;
  stem.moveTo(foot);
  stem.quadTo({foot.x, (foot.y + head.y) / 2}, head);
  // Half a sine plus a half stays between 0 and 1, the range that mixing needs.
  const Color green = mixed(rgb(0x2F7D57), rgb(0x6DB07F), 0.5 + 0.5 * std::sin(3 * flower.x));
  stroke(surface, stem, green, 1.8);
  for (const double side : {-1., 1.}) {
    // The left leaf grows halfway down the stem and the right one lower, at 0.66 of the way, so
    // that they are no mirror images. A negative reach turns the same curves to the left.
    const double y = head.y + (foot.y - head.y) * (side < 0 ? 0.5 : 0.66), reach = side * flower.size;
    Path leaf;
    leaf.moveTo({foot.x, y + 8});
    leaf.cubicTo({foot.x + reach * 0.3, y - 4}, {foot.x + reach, y - 6}, {foot.x + reach * 1.5, y - 12});
    leaf.cubicTo({foot.x + reach * 1.3, y}, {foot.x + reach * 0.7, y + 8}, {foot.x, y + 8});
    fill(surface, leaf, green);
  }
  // The order must be that of Bloom, since its value is the index. The blossom is drawn after the
  // stem and covers its upper end.
  constexpr decltype(&drawDaisy) Blooms[] = {drawDaisy, drawTulip, drawPoppy};
  Blooms[std::size_t(flower.bloom)](surface, head, flower.size, flower.color);
}

void drawGarden(Surface& surface) {
  const Color sky = rgb(0xDDF0F2), red = rgb(0xD9534A), pink = rgb(0xE98AA6), gold = rgb(0xF5C24B),
              violet = rgb(0x8C6BB1);
  fill(surface, box({0, 0, Width, Height}), sky);
  fill(surface, disc({396, 40}, 17, 17), rgb(0xFFE3A1));
  // The three hills go from far to near. Each is filled down to the lower edge, so the next one
  // only has to cover its lower part.
  fill(surface, outline("M0 74C60 50 130 52 190 66C260 44 350 46 480 72L480 120L0 120Z"), rgb(0xBFDFC4));
  fill(surface, outline("M0 88C80 66 170 76 250 86C330 70 410 74 480 90L480 120L0 120Z"), rgb(0x9CCB9F));
  fill(surface, outline("M0 104C90 92 200 98 290 104C370 94 430 98 480 104L480 120L0 120Z"), rgb(0x76B483));
  using enum Bloom;
  // The first entry names Flower and the loop takes the type of the list from it; the others are
  // bare braces and could not supply it. Where flowers overlap, the later one lies in front.
  for (const Flower& flower : {Flower{Tulip, 22, 62, 9, red},
                               {Daisy, 48, 78, 10, White},
                               {Poppy, 76, 50, 10, red},
                               {Tulip, 104, 72, 8, gold},
                               {Daisy, 130, 54, 12, White},
                               {Tulip, 160, 80, 8, pink},
                               {Poppy, 188, 66, 9, violet},
                               {Daisy, 216, 84, 8, White},
                               {Tulip, 244, 58, 10, pink},
                               {Poppy, 274, 78, 9, red},
                               {Daisy, 302, 62, 11, White},
                               {Tulip, 330, 82, 8, gold},
                               {Tulip, 356, 66, 9, red},
                               {Daisy, 384, 80, 9, White},
                               {Poppy, 412, 60, 10, violet},
                               {Tulip, 438, 76, 9, pink},
                               {Daisy, 464, 58, 11, White}}) {
    drawFlower(surface, flower);
  }
}

// ---- Office

constexpr double Tile = 60;

// Of each tile: its ground, its shape, and the color of that.
constexpr std::string_view Tiles[] = {"nqy wdc tha saw cpw aqn nhc ydt", "wpn cqw ydn aht nqa wac tpw cqn"};

// The strings also use 'w', which has no case of its own and gets paper from the default, as would
// a mistyped letter.
Color tileColor(char letter) {
  switch (letter) {
    case 'n':
      return rgb(0x22385C);  // navy
    case 't':
      return rgb(0x2C8C86);  // teal
    case 'y':
      return rgb(0xF2B441);  // yellow
    case 'c':
      return rgb(0xE8745A);  // coral
    case 'a':
      return rgb(0xA9CBDD);  // air
    case 's':
      return rgb(0x5D7BA3);  // slate
    default:
      return rgb(0xF6EFE3);  // paper
  }
}

// Degrees, counter-clockwise from the right.
Path sector(PointF center, double radius, double start, double sweep) {
  Path path;
  path.moveTo(center);
  path.addArc({center.x - radius, center.y - radius, center.x + radius, center.y + radius}, start, sweep);
  path.close();
  return path;
}

// Nothing is cut off at the edge of the square: some readers of metafiles get clips wrong.
void drawTile(Surface& surface, PointF corner, std::string_view tile, int turn) {
  // For "nqy" the ground is navy, the shape a quarter disc and its color yellow.
  const Color ground = tileColor(tile[0]), color = tileColor(tile[2]);
  const double right = corner.x + Tile, bottom = corner.y + Tile, middle = corner.x + Tile / 2;
  fill(surface, box({corner.x, corner.y, right, bottom}), ground);
  switch (tile[1]) {
    case 'q': {  // a quarter disc with another one in it
      // The corner that holds the center follows from the bits of turn: 1 for right, 2 for bottom.
      // Each start sends the quarter into the tile: for turn 0 the center is at the upper left,
      // and 270 to 360 degrees runs from down to right.
      static constexpr double Starts[] = {270, 180, 0, 90};
      const PointF center{turn & 1 ? right : corner.x, turn & 2 ? bottom : corner.y};
      fill(surface, sector(center, Tile, Starts[turn], 90), color);
      fill(surface, sector(center, Tile / 2, Starts[turn], 90), ground);
      break;
    }
    case 'd':  // a disc
      fill(surface, disc({middle, corner.y + Tile / 2}, Tile * 0.32, Tile * 0.32), color);
      break;
    case 'a':  // two half discs
      // Each half disc has half a tile as its radius, so the two bulge inward and touch in the
      // middle.
      fill(surface, sector({middle, corner.y}, Tile / 2, 180, 180), color);
      fill(surface, sector({middle, bottom}, Tile / 2, 0, 180), color);
      break;
    case 'p':  // lines of writing
      for (int line = 0; line < 4; ++line) {
        // The lines begin 13, 23, 33 and 43 points down and the last ends at 47, which leaves 13
        // below as well as above. The last line is shorter, like the end of a paragraph.
        const double top = corner.y + 13 + 10 * line;
        fill(surface, box({corner.x + 12, top, corner.x + (line == 3 ? 32 : 48), top + 4}, 2), color);
      }
      break;
    // The strings write 'h' for this. An odd turn fills the right half, an even one the left.
    default:  // half of the square
      fill(surface, box({turn & 1 ? middle : corner.x, corner.y, turn & 1 ? right : middle, bottom}), color);
  }
}

void drawOffice(Surface& surface) {
  int turn = 0;
  for (int row = 0; row < 2; ++row) {
    for (int column = 0; column < 8; ++column) {
      // Each turn depends on the one before, also from the first row into the second, so a change
      // early on alters all that may follow. The first row begins 1, 1, 0, 2. The remainder keeps
      // it within the four starts of a quarter disc.
      turn = (turn * 5 + 3 * column + row + 1) % 4;
      // A tile takes three letters and a space, so column 2 begins at letter 8: "tha".
      drawTile(surface, {column * Tile, row * Tile}, Tiles[row].substr(std::size_t(column) * 4, 3), turn);
    }
  }
}

}  // namespace

bool makeCalendarPictures(const std::string&, const std::string& folder) {
  const auto write = [&](const char* name, const Drawer& draw) {
    return writeDrawing(joinPath(folder, name), MetafileKind::Enhanced, Width, Height, draw);
  };
  // If the garden cannot be written, the office is not tried.
  return write("garden.emf", drawGarden) && write("office.emf", drawOffice);
}

}  // namespace fv::samples
