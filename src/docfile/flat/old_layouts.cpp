/*
 * Says for each kind of record how long it was in each version and which bytes go where on the way
 * to the newest flat shape, or from there to the shape without places. A row names a record, the
 * first and last version it serves, and its moves, with the new offset in front of the old one.
 * Several rows may serve one version; together they make up the record, and their order does not
 * matter because no byte is written twice. The compiler proves this and the bounds of each move,
 * so a wrong offset of that sort stops the build.
 */
#include "docfile/flat/old_layouts.h"

#include <array>
#include <iterator>

namespace fv {

namespace {

using enum FlatRecord;

// ---- Lengths

struct Length {
  // The length holds from this version until the next entry of the same record begins.
  int first;  // version
  int bytes;
};
struct Lengths {
  FlatRecord record;
  // Has to rise by version, as lengthOf lets the last match win. The lists live as long as the
  // constant table that holds them.
  std::initializer_list<Length> each;
};

// Stands in the order of FlatRecord, which is its index, so a new record needs its line at the
// same position. Versions before the first entry have no such record: a FrameHead begins at 30 and
// a Chain at 37. The lengths of Colors show how entries grew: 2 + 30 * 36 + 8 = 1090, then 2 + 61
// * 36 + 8 = 2206, and 2 + 60 * 42 + 8 = 2530 since version 44.
constexpr Lengths AllLengths[] = {
    {Document, {{1, 113}, {60, 88}}},
    {PageTable, {{1, 2036}, {46, 56}}},
    {FrameHead, {{30, 12}, {37, 20}, {60, 28}}},
    {Frame, {{30, 556}, {60, 1016}}},
    {Chain, {{37, 30}, {60, 274}}},
    {Colors, {{1, 1090}, {32, 2206}, {44, 2530}}},
    {FontHead, {{1, 20}, {60, 22}}},
    {PrinterHead, {{1, 44}, {60, 58}}},
    {PrinterFont, {{1, 40}, {60, 44}}},
    {PrinterMetrics, {{1, 83}, {60, 115}}},
    {ListHead, {{1, 173}, {60, 108}}},
    {Layout, {{1, 692}, {8, 812}, {34, 852}, {60, 1596}}},
    {Note, {{1, 28}, {60, 32}}},
    {Header, {{1, 71}, {33, 93}, {60, 105}}},
    {Line, {{1, 8}, {60, 16}}},
    {LineStyle, {{1, 30}, {60, 36}}},
    {Shape, {{1, 8}, {31, 48}, {60, 86}}},
    {ShapeStyle, {{1, 94}, {60, 102}}},
    {Picture, {{1, 74}, {60, 102}}},
    {PictureStyle, {{1, 34}, {60, 44}}},
    {Outline, {{1, 36}, {60, 46}}},
    {OutlineStyle, {{1, 18}, {60, 20}}},
    {OutlinePoints, {{1, 408}, {60, 808}}},
    {Text, {{1, 52}, {31, 64}, {60, 106}, {61, 110}, {63, 120}}},
    {TextStyle, {{1, 32}, {2, 42}, {3, 56}, {4, 64}, {38, 80}, {60, 74}}},
    {Embedded, {{1, 28}, {54, 56}, {57, 96}, {60, 124}}},
    {EmbeddedStyle, {{1, 26}, {54, 38}, {60, 46}}},
    {Group, {{60, 54}}},
    {GroupStyle, {{60, 46}}},
    {PictureTable, {{1, 410}, {9, 2010}}},
    {PictureEntry, {{1, 112}, {6, 272}, {41, 288}, {50, 306}, {55, 320}, {60, 884}}},
    {PictureTail, {{1, 18}, {60, 20}}},
};

constexpr int lengthOf(FlatRecord record, int version) {
  const Lengths& lengths = AllLengths[int(record)];
  int bytes = 0;
  // Goes through the whole list and keeps the last entry that has begun. Layout in version 40
  // passes 692 and 812 and ends at 852, as 60 is still ahead. If none has begun, the result stays
  // 0.
  for (const Length& length : lengths.each) bytes = length.first <= version ? length.bytes : bytes;
  return bytes;
}

// ---- Fields

constexpr int ColorSize = 42;
// A color took 36 bytes and takes 42 now, so the second one is read at 38 and written at 44.
constexpr Move ofEachColor(Move move, int count) { return repeated(move, count, ColorSize, 36); }
// A column holds six numbers and a field of two bytes: 6 * 2 + 2 = 14 before, 6 * 4 + 2 = 26 now.
// The row for frames repeats the small field only 29 times, because the thirtieth would land at 34
// + 29 * 26 = 788, which the next row already writes.
constexpr Move ofEachColumn(Move move, int count = 30) { return repeated(move, count, 26, 14); }

// A rotation is one number without a sign, the point behind it two with one.
constexpr MoveRow Rows[] = {
    // Its three blocks begin at 0, 65 and 81.
    {Document, 1, 59, {kept(0, 13, 12), unsignedOf(12, 25), kept(16, 27, 30), kept(48, 65, 8), kept(56, 89, 16)}},
    {Document, 47, 59, {kept(46, 0, 2)}},

    {FrameHead, 30, 59, {widened(0, 0, 3), kept(12, 6, 6), widened(18, 12), kept(22, 14, 6)}},
    {Frame, 30, 59, {kept(0, 0, 8), word(8, 30), ofEachColumn(kept(34, 22, 2), 29), ofEachColumn(widened(10, 10, 6))}},
    {Frame, 30, 59, {kept(788, 428, 8), widened(796, 436, 40), kept(956, 516, 8), widened(964, 524, 4)}},
    // Flags at 998: with a sign, a frame that nobody had scrolled to would be a table of contents.
    {Frame, 30, 59, {widened(980, 532, 3), widened(992, 540), kept(996, 542, 2), unsignedOf(998, 544)}},
    {Frame, 30, 59, {widened(1002, 546), kept(1006, 548, 2)}},
    {Frame, 60, 69, {kept(0, 0, 8), word(8, 30), kept(10, 10, 1006)}},
    {Chain, 37, 59, {text(0, 0, 20), widened(260, 20, 2)}},

    {Colors, 1, 43, {kept(0, 0, 2)}},
    {Colors, 1, 31, {ofEachColor(text(2, 2, 30), 30), ofEachColor(kept(32, 32, 4), 30), ofEachColor(word(40, 1), 30)}},
    {Colors, 32, 43, {ofEachColor(text(2, 2, 30), 61), ofEachColor(kept(32, 32, 4), 61), ofEachColor(word(40, 1), 61)}},
    {Colors, 32, 43, {ofEachColor(kept(42, 36, 2), 61)}},

    {FontHead, 1, 59, {kept(0, 0, 2), widened(2, 2), kept(6, 4, 6)}},
    {PrinterHead, 1, 59, {widened(16, 14), widened(24, 18), widened(32, 22), kept(36, 24, 2), widened(38, 26)}},
    {PrinterHead, 1, 59, {kept(42, 28, 4)}},
    {PrinterFont, 1, 59, {text(0, 0, 32), widened(32, 32, 2)}},
    {PrinterMetrics, 1, 59, {kept(0, 0, 2), widened(2, 2, 5), kept(22, 12, 8), text(30, 20, 32), widened(62, 52, 8)}},
    {PrinterMetrics, 1, 59, {widened(94, 77, 3), kept(106, 71, 4), kept(110, 68, 3), kept(113, 75, 2)}},

    {ListHead, 1, 59, {kept(0, 0, 2), widened(2, 2), widened(6, 4, 4), kept(22, 12, 2), kept(24, 27, 2)}},
    {ListHead, 1, 59, {kept(26, 45, 10), unsignedOf(36, 55), kept(40, 57, 6), widened(46, 63, 2), kept(54, 67, 10)}},
    {ListHead, 1, 59, {kept(64, 143, 8), unsignedOf(72, 151), kept(76, 153, 12)}},
    {Layout, 1, 59, {unsignedOf(0, 0, 2), kept(8, 4, 8), widened(16, 12, 4), kept(32, 20, 8), widened(40, 28, 40)}},
    {Layout, 1, 59, {kept(200, 108, 8), widened(208, 116, 40), kept(368, 196, 8), widened(376, 204, 100)}},
    {Layout, 1, 59, {kept(776, 404, 8), ofEachColumn(kept(784, 412, 2)), ofEachColumn(widened(786, 414, 6))}},
    {Layout, 1, 59, {kept(1564, 832, 8), widened(1572, 840, 2), unsignedOf(1580, 844, 4)}},
    {Note, 1, 59, {widened(0, 0, 2), kept(8, 4, 8)}},

    {Header, 1, 59, {widened(0, 0), kept(4, 2, 18)}},
    {Header, 1, 32, {text(22, 20, 13), kept(47, 33, 2), widened(49, 35, 4), kept(65, 43, 20), unsignedOf(85, 63)}},
    {Header, 1, 32, {kept(89, 65, 6)}},
    {Header, 33, 59, {text(22, 20, 25), kept(47, 45, 2), widened(49, 47, 4), kept(65, 55, 20), unsignedOf(85, 75)}},
    {Header, 33, 59, {kept(89, 77, 6)}},
    {Header, 45, 59, {kept(95, 83, 2)}},

    {Line, 1, 59, {widened(0, 0, 4)}},
    {LineStyle, 1, 59, {kept(0, 0, 24), unsignedOf(24, 24), widened(28, 26, 2)}},

    // They had no corners of their own and belonged to no frame.
    {Shape, 1, 30, {widened(0, 0, 4), widened(16, 0, 4), number(64, -300)}},
    {Shape, 1, 30, {widened(32, 0, 2), widened(40, 4), widened(44, 2), widened(48, 4, 2)}},
    {Shape, 1, 30, {widened(56, 0), widened(60, 6)}},
    {Shape, 31, 59, {widened(0, 0, 18), kept(72, 36, 2)}},
    {ShapeStyle, 1, 59, {kept(0, 0, 32), widened(32, 32, 2), kept(40, 36, 2), widened(42, 38, 2), kept(50, 42, 2)}},
    {ShapeStyle, 1, 59, {widened(52, 44, 2), kept(60, 48, 2), widened(62, 50, 2), kept(70, 54, 16)}},
    {ShapeStyle, 1, 59, {unsignedOf(86, 70), widened(90, 72, 2), kept(98, 76, 4)}},

    {Picture, 1, 59, {widened(0, 0, 2), kept(8, 4, 8), widened(16, 12, 8), kept(48, 28, 16), widened(64, 44, 4)}},
    {Picture, 1, 59, {kept(80, 52, 12), kept(96, 68, 6)}},
    {PictureStyle, 1, 59, {kept(0, 0, 12), unsignedOf(12, 12), widened(16, 14, 2), kept(24, 18, 2), kept(28, 22, 4)}},
    {PictureStyle, 1, 59, {widened(32, 26), kept(38, 30, 2)}},
    {PictureStyle, 1, 35, {word(36, 100)}},
    {PictureStyle, 36, 59, {kept(36, 28, 2)}},

    // Whether points follow is asked of the number at 38, which was an address.
    {Outline, 1, 59, {widened(0, 0, 2), kept(8, 4, 16), unsignedOf(24, 20), widened(28, 22, 2), kept(36, 26, 2)}},
    {Outline, 1, 59, {number(38, 1), kept(42, 32, 4)}},
    {Outline, 60, 69, {kept(0, 0, 38), number(38, 1), kept(42, 42, 4)}},
    {OutlineStyle, 1, 59, {widened(0, 0), kept(4, 2, 16)}},
    {OutlinePoints, 1, 59, {kept(0, 0, 400), kept(804, 404, 4)}},

    // Parts that may follow a text are asked of what lies behind 94, where flat files have addresses at best.
    {Text, 1, 59, {widened(0, 0, 10), kept(40, 20, 12), kept(84, 48, 6)}},
    {Text, 31, 59, {widened(52, 32, 8), kept(90, 54, 3)}},
    {Text, 60, 69, {kept(0, 0, 94)}},
    {TextStyle, 1, 59, {kept(0, 0, 8), kept(18, 18, 2)}},
    {TextStyle, 1, 24, {word(20, -1)}},
    {TextStyle, 25, 59, {kept(20, 22, 2), widened(22, 24, 2), kept(34, 32, 2)}},
    {TextStyle, 1, 37, {kept(46, 42, 8)}},
    {TextStyle, 25, 37, {widened(54, 50, 2), kept(62, 54, 2)}},
    {TextStyle, 1, 29, {number(64, -300)}},
    {TextStyle, 30, 37, {widened(64, 56)}},
    {TextStyle, 38, 59, {kept(46, 58, 8), widened(54, 66, 2), kept(62, 70, 2), widened(64, 72), kept(68, 74, 2)}},

    {Embedded, 1, 59, {widened(4, 4, 8), kept(36, 20, 6), widened(42, 26, 5), kept(62, 36, 8), widened(70, 44)}},
    {Embedded, 1, 59, {kept(74, 46, 4)}},
    {Embedded, 1, 56, {word(106, 1)}},
    {Embedded, 57, 59, {kept(78, 50, 2), kept(80, 52, 28)}},
    {EmbeddedStyle, 1, 59, {kept(0, 0, 14), widened(14, 14), kept(18, 16, 4), unsignedOf(22, 20), widened(26, 22, 2)}},

    {PictureTable, 1, 8, {kept(1002, 202, 200)}},
    {PictureEntry, 1, 59, {kept(0, 0, 2), text(4, 4, 80), kept(264, 84, 2), unsignedOf(266, 86), kept(270, 88, 8)}},
    {PictureEntry, 1, 59, {kept(282, 100, 4)}},
    {PictureEntry, 41, 59, {kept(2, 2, 2), text(806, 264, 4), widened(810, 268, 4), unsignedOf(826, 276, 2)}},
    {PictureEntry, 41, 59, {kept(834, 280, 8)}},
    {PictureEntry, 50, 59, {text(286, 104, 80), text(546, 184, 80), kept(842, 288, 6), unsignedOf(848, 294, 2)}},
    {PictureEntry, 50, 59, {kept(856, 298, 4)}},
    {PictureEntry, 55, 59, {widened(860, 302), kept(864, 304, 4), unsignedOf(868, 308, 2)}},
    {PictureTail, 1, 59, {kept(0, 0, 8), widened(8, 8), kept(12, 10, 8)}},
};

// All begin at 60, since withoutPlaces passes the last flat version; older records come here after
// convertRecord gave them that shape. presence makes one byte out of a place of four: a Document
// with pages has a place at 6 and gets a 1 at 2. What no move names, such as the bytes of a page
// table from 8 on, stays 0.
constexpr MoveRow RowsWithoutPlaces[] = {
    {Document, 60, 69, {kept(0, 0, 2), presence(2, 6), presence(6, 24), presence(10, 32), kept(14, 36, 2)}},
    {Document, 60, 69, {presence(16, 38), presence(20, 42), kept(24, 46, 2), presence(26, 52), presence(30, 60)}},
    {Document, 60, 69, {presence(34, 68)}},
    {PageTable, 60, 69, {kept(0, 0, 8)}},
    {ListHead, 60, 69, {kept(0, 0, 2), kept(6, 6, 20), presence(26, 30), kept(30, 58, 2), presence(32, 54)}},
    {ListHead, 60, 69, {presence(36, 68), presence(40, 84)}},
    // The lengths of the files that belong to a picture are put in by whoever writes those.
    {PictureEntry, 60, 69, {kept(0, 0, 4), text(4, 4, 260), kept(524, 264, 2), word(526, -1), kept(528, 274, 4)}},
    {PictureEntry, 60, 69, {text(536, 286, 260), text(1056, 546, 260), text(1576, 806, 4), kept(2096, 810, 24)}},
    {PictureEntry, 60, 69, {kept(2124, 838, 18), kept(2150, 868, 8), word(2160, -1)}},
};

constexpr int lengthWithoutPlaces(FlatRecord record) {
  switch (record) {
    case Document:
      // readOldDefaults in flat_tables.cpp builds a record of this length by itself, so the two
      // have to change together.
      return 54;
    case PageTable:
      return 44;
    case ListHead:
      return 60;
    case PictureEntry:
      return 2166;
    default:
      // The other records name no places and have no second shape. A row for one of them would
      // fail the check, as nothing fits into 0 bytes.
      return 0;
  }
}

// ---- Their check

// Of all rows for the version in which this one begins.
consteval void check(std::span<const MoveRow> rows, const MoveRow& of, int toSize, int fromSize) {
  // One mark for each byte of the new record. The array must hold the longest one, the colors with
  // one entry too many: 2530 + 42 = 2572.
  std::array<bool, 2600> written{};
  for (const MoveRow& row : rows) {
    // Looking only at the version in which a row begins is enough. Two rows that share any version
    // also share the later of their two first versions, so a clash shows when that row has its
    // turn.
    if (row.record != of.record || row.first > of.first || row.last < of.first) continue;
    for (const Move& move : row.moves) {
      for (int time = 0; time < move.times; ++time) {
        const int to = move.to + time * move.toStep, from = move.from + time * move.fromStep;
        // A throw that is reached cannot be part of a constant, so it ends the compilation with
        // this line in the message. It also comes before the marks are set, which keeps their
        // index within the record.
        if (to + move.toSize() > toSize || from + move.fromSize() > fromSize) throw "a field lies outside its record";
        for (int i = to; i < to + move.toSize(); ++i) {
          // Without this, the result of two overlapping moves would depend on the order of the
          // rows.
          if (written[std::size_t(i)]) throw "a field is written twice";
          written[std::size_t(i)] = true;
        }
      }
    }
  }
}

consteval bool allSound() {
  for (int i = 0; i < int(std::size(AllLengths)); ++i) {
    // lengthOf takes the record as an index, so a line in the wrong position would give one record
    // the length of another. This has to hold before the lengths are used below.
    if (int(AllLengths[i].record) != i) throw "lengths stand in the order of the records";
  }
  for (const MoveRow& row : Rows) {
    // 61 colors come, of which 60 go on.
    const int size = lengthOf(row.record, LastFlatVersion) + (row.record == Colors ? ColorSize : 0);
    // The old size is that of the row's last version, because runRows fills shorter records up to
    // the same length before it reads them.
    check(Rows, row, size, lengthOf(row.record, row.last));
  }
  // Here the source is a record of the newest flat version, whatever version the file had.
  for (const MoveRow& row : RowsWithoutPlaces)
    check(RowsWithoutPlaces, row, lengthWithoutPlaces(row.record), lengthOf(row.record, LastFlatVersion));
  return true;
}
// Forces the check to run while compiling; nothing of it is left for the running program.
static_assert(allSound());

}  // namespace

// Also holds rows for 60 to 69: frames, outlines and texts of those versions need changes too,
// though their records already have nearly the right shape.
std::span<const MoveRow> oldLayouts() { return Rows; }
std::span<const MoveRow> layoutsWithoutPlaces() { return RowsWithoutPlaces; }
// 0 for a record without such a shape, which makes withoutPlaces return nothing.
std::size_t sizeWithoutPlaces(FlatRecord record) { return std::size_t(lengthWithoutPlaces(record)); }
// runRows and convertRecord fill records up by this length, so an entry that is too small would
// cut off fields that the file does have.
std::size_t flatSize(FlatRecord record, int version) { return std::size_t(lengthOf(record, version)); }

}  // namespace fv
