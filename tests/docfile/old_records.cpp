#include "old_records.h"

#include <algorithm>
#include <map>

namespace fv {
namespace {

// Fields in a row, first where they lie today, then where they lay.
struct Move {
  int today, old, count;
  int width, oldWidth;
};
constexpr Move bytes(int today, int old, int count) { return {today, old, count, 1, 1}; }
// Numbers of 32 bits that had 16.
constexpr Move numbers(int today, int old, int count = 1) { return {today, old, count, 4, 2}; }

using Moves = std::vector<Move>;

// Up to a version. Without moves the first bytes of today's record, and moves behind the record's end count for
// nothing.
struct Layout {
  int lastVersion;
  std::size_t size;
  Moves moves = {};
};

const Moves EmbeddedGeometry{numbers(4, 4, 8),  bytes(36, 20, 2), bytes(38, 22, 4), numbers(42, 26, 5),
                             bytes(62, 36, 8),  numbers(70, 44),  bytes(74, 46, 4), bytes(78, 50, 2),
                             bytes(80, 52, 24), bytes(104, 76, 4)};
const Moves EmbeddedStyle{bytes(0, 0, 14), numbers(14, 14), bytes(18, 16, 4), numbers(22, 20, 3)};
const Moves FirstTextStyle{bytes(0, 0, 8),   bytes(20, 22, 2),   numbers(22, 24, 2), bytes(34, 32, 2), bytes(46, 42, 4),
                           bytes(50, 46, 4), numbers(54, 50, 2), bytes(62, 54, 2),   numbers(64, 56)};
const Moves FirstTextGeometry{numbers(0, 0, 10), bytes(40, 20, 12), bytes(84, 48, 6)};
const Moves FrameHead{numbers(0, 0, 2), bytes(8, 4, 4),   bytes(12, 6, 2), bytes(14, 8, 4),
                      numbers(18, 12),  bytes(22, 14, 4), bytes(26, 18, 2)};
const Moves Picture{bytes(0, 0, 4),        bytes(4, 4, 79),      bytes(524, 84, 2),    bytes(528, 92, 4),
                    bytes(536, 104, 79),   bytes(1056, 184, 79), bytes(1576, 264, 3),  numbers(2096, 268, 4),
                    numbers(2112, 276, 2), bytes(2124, 284, 4),  bytes(2128, 288, 4),  bytes(2132, 292, 2),
                    numbers(2134, 294, 2), numbers(2146, 302),   numbers(2150, 308, 2)};

void addColumns(Moves& moves, int today, int old) {
  moves.push_back(bytes(today, old, 8));
  for (int column = 0; column < 30; ++column) {
    moves.push_back(bytes(today + 8 + 26 * column, old + 8 + 14 * column, 2));
    moves.push_back(numbers(today + 10 + 26 * column, old + 10 + 14 * column, 6));
  }
}

// With room for that many horizontal and as many vertical guides.
Moves layoutMoves(int guides) {
  const int behind = 204 + 4 * guides;
  Moves moves{numbers(0, 0, 2),
              bytes(8, 4, 8),
              numbers(16, 12, 4),
              bytes(32, 20, 8),
              numbers(40, 28, 40),
              bytes(200, 108, 8),
              numbers(208, 116, 40),
              bytes(368, 196, 8),
              numbers(376, 204, guides),
              numbers(576, 204 + 2 * guides, guides),
              bytes(1564, behind + 428, 8),
              numbers(1572, behind + 436, 6)};
  addColumns(moves, 776, behind);
  return moves;
}

Moves frameMoves() {
  Moves moves{bytes(788, 428, 8), numbers(796, 436, 40), bytes(956, 516, 8), numbers(964, 524, 4), numbers(980, 532, 2),
              numbers(988, 536),  numbers(992, 540),     bytes(996, 542, 2), numbers(998, 544, 2), bytes(1006, 548, 2)};
  addColumns(moves, 0, 0);
  return moves;
}

const std::map<OldRecord, std::vector<Layout>>& layouts() {
  static const std::map<OldRecord, std::vector<Layout>> layouts{
      {OldRecord::ObjectHeader,
       {{32,
         71,
         {numbers(0, 0), bytes(4, 2, 12), bytes(16, 14, 6), bytes(22, 20, 12), bytes(47, 33, 2), numbers(49, 35, 4),
          bytes(65, 43, 20), numbers(85, 63), bytes(89, 65, 6)}},
        {44,
         93,
         {numbers(0, 0), bytes(4, 2, 12), bytes(16, 14, 6), bytes(22, 20, 27), numbers(49, 47, 4), bytes(65, 55, 20),
          numbers(85, 75), bytes(89, 77, 6)}},
        {59,
         93,
         {numbers(0, 0), bytes(4, 2, 12), bytes(16, 14, 6), bytes(22, 20, 27), numbers(49, 47, 4), bytes(65, 55, 20),
          numbers(85, 75), bytes(89, 77, 8)}},
        {69, 105}}},
      {OldRecord::LineGeometry, {{59, 8, {numbers(0, 0, 4)}}, {69, 16}}},
      {OldRecord::LineStyle, {{59, 30, {bytes(0, 0, 24), numbers(24, 24, 3)}}, {69, 36}}},
      {OldRecord::ShapeGeometry,
       {{30, 8, {numbers(0, 0, 4)}}, {59, 48, {numbers(0, 0, 18), bytes(72, 36, 2)}}, {69, 86}}},
      {OldRecord::ShapeStyle,
       {{59,
         94,
         {bytes(0, 0, 32), numbers(32, 32, 2), bytes(40, 36, 2), numbers(42, 38, 2), bytes(50, 42, 2),
          numbers(52, 44, 2), bytes(60, 48, 2), numbers(62, 50, 2), bytes(70, 54, 16), numbers(86, 70, 3),
          bytes(98, 76, 4)}},
        {69, 102}}},
      {OldRecord::PictureGeometry,
       {{59,
         74,
         {numbers(0, 0, 2), bytes(8, 4, 8), numbers(16, 12, 8), bytes(48, 28, 16), numbers(64, 44, 4),
          bytes(80, 52, 12), bytes(96, 68, 6)}},
        {69, 102}}},
      {OldRecord::PictureStyle,
       {{59,
         34,
         {bytes(0, 0, 12), numbers(12, 12, 3), bytes(24, 18, 2), bytes(28, 22, 4), numbers(32, 26), bytes(36, 28, 4)}},
        {69, 44}}},
      {OldRecord::OutlineGeometry,
       {{59, 36, {numbers(0, 0, 2), bytes(8, 4, 16), numbers(24, 20, 3), bytes(36, 26, 2)}}, {69, 46}}},
      {OldRecord::OutlineStyle, {{59, 18, {numbers(0, 0), bytes(4, 2, 16)}}, {69, 20}}},
      {OldRecord::OutlinePoints, {{59, 408, {bytes(0, 0, 400), bytes(804, 404, 4)}}, {69, 808}}},
      {OldRecord::EmbeddedGeometry,
       {{53, 28, EmbeddedGeometry}, {56, 56, EmbeddedGeometry}, {59, 96, EmbeddedGeometry}, {69, 124}}},
      {OldRecord::EmbeddedStyle, {{53, 26, EmbeddedStyle}, {59, 38, EmbeddedStyle}, {69, 46}}},
      {OldRecord::TextGeometry,
       {{30, 52, FirstTextGeometry},
        {59, 64, {numbers(0, 0, 10), bytes(40, 20, 12), numbers(52, 32, 8), bytes(84, 48, 9)}},
        {60, 106},
        {62, 110},
        {69, 120}}},
      {OldRecord::TextStyle,
       {{1, 32, FirstTextStyle},
        {2, 42, FirstTextStyle},
        {3, 56, FirstTextStyle},
        {37, 64, FirstTextStyle},
        {59,
         80,
         {bytes(0, 0, 8), bytes(18, 18, 2), bytes(20, 22, 2), numbers(22, 24, 2), bytes(34, 32, 2), bytes(46, 58, 8),
          numbers(54, 66, 2), bytes(62, 70, 2), numbers(64, 72), bytes(68, 74, 2)}},
        {69, 74}}},
      {OldRecord::GroupGeometry, {{69, 54}}},
      {OldRecord::GroupStyle, {{69, 46}}},
      {OldRecord::ListHead,
       {{59,
         173,
         {bytes(0, 0, 2), numbers(6, 4, 4), bytes(22, 12, 2), bytes(24, 27, 2), bytes(26, 45, 4), bytes(30, 71, 6),
          bytes(36, 143, 4), bytes(40, 157, 4)}},
        {69, 108, {bytes(0, 0, 2), bytes(6, 6, 24), bytes(30, 58, 10), bytes(40, 80, 4)}}}},
      {OldRecord::Layout,
       {{7, 692, layoutMoves(10)}, {33, 812, layoutMoves(40)}, {59, 852, layoutMoves(50)}, {69, 1596}}},
      {OldRecord::Note, {{59, 28, {numbers(0, 0, 2), bytes(8, 4, 8)}}, {69, 32}}},
      {OldRecord::FrameHead, {{29, 0}, {36, 12, FrameHead}, {59, 20, FrameHead}, {69, 28}}},
      {OldRecord::Frame, {{29, 0}, {59, 556, frameMoves()}, {69, 1016}}},
      {OldRecord::FrameChain, {{36, 0}, {59, 30, {bytes(0, 0, 19), numbers(260, 20, 2)}}, {69, 274}}},
      {OldRecord::FontHead, {{59, 20, {bytes(0, 0, 2), numbers(2, 2), bytes(6, 4, 6)}}, {69, 22}}},
      {OldRecord::PrinterHead,
       {{59,
         44,
         {numbers(16, 14), numbers(24, 18), numbers(32, 22), bytes(36, 24, 2), numbers(38, 26), bytes(42, 28, 4)}},
        {69, 58}}},
      {OldRecord::PrinterFont, {{59, 40, {bytes(0, 0, 32), numbers(32, 32, 2)}}, {69, 44}}},
      {OldRecord::PrinterMetrics,
       {{59,
         83,
         {bytes(0, 0, 2), numbers(2, 2, 5), bytes(22, 12, 40), numbers(62, 52, 8), numbers(94, 77, 3),
          bytes(106, 71, 4), bytes(110, 68, 3), bytes(113, 75, 2)}},
        {69, 115}}},
      {OldRecord::Picture,
       {{5, 112, Picture},
        {40, 272, Picture},
        {49, 288, Picture},
        {54, 306, Picture},
        {59, 320, Picture},
        {69,
         884,
         {bytes(0, 0, 4), bytes(4, 4, 259), bytes(524, 264, 2), bytes(528, 274, 4), bytes(536, 286, 259),
          bytes(1056, 546, 259), bytes(1576, 806, 3), bytes(2096, 810, 24), bytes(2124, 838, 10), bytes(2134, 848, 8),
          bytes(2146, 860, 4), bytes(2150, 868, 8)}}}},
      {OldRecord::PictureTail, {{59, 18, {bytes(0, 0, 8), numbers(8, 8), bytes(12, 10, 8)}}, {69, 20}}},
  };
  return layouts;
}

}  // namespace

std::vector<std::uint8_t> oldRecord(OldRecord record, int version, Bytes today) {
  const std::vector<Layout>& all = layouts().at(record);
  const Layout& layout = *std::ranges::find_if(all, [&](const Layout& each) { return version <= each.lastVersion; });
  if (layout.moves.empty()) return {today.begin(), today.begin() + std::ptrdiff_t(layout.size)};
  std::vector<std::uint8_t> old(layout.size);
  for (const Move& move : layout.moves) {
    for (int i = 0; i < move.count * move.oldWidth; ++i) {
      const std::size_t from = move.today + i / move.oldWidth * move.width + i % move.oldWidth;
      const std::size_t to = move.old + i;
      if (to < old.size() && from < today.size()) old[to] = today[from];
    }
  }
  return old;
}

}  // namespace fv
