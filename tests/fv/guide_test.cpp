#include "bars/guide/guide_markup.h"

#include <gtest/gtest.h>

#include "shared/tip_file.h"

namespace fv {

// Letters are 10 wide and lines 20 high.
static std::string linesOf(std::string_view text, GuideText kind, int firstLine = 0, int height = 1000) {
  const GuideMeasures measures{[](std::string_view word, const GuideLook&) {
                                 return Size{int(word.size()) * 10, 20};
                               },
                               {24, 24}};
  std::string lines;
  int middle = 0;
  for (const GuidePiece& piece : layOutGuide(text, kind, {0, 0, 200, height}, firstLine, measures).pieces) {
    const int now = (piece.place.top + piece.place.bottom) / 2;
    if (!lines.empty() && now != middle) lines += '|';
    middle = now;
    const std::string shown = piece.word.empty() ? "#" + std::to_string(piece.button) : piece.word;
    lines += piece.link == GuideLink::None ? shown : "<" + shown + " " + std::to_string(piece.target) + ">";
  }
  return lines;
}

TEST(GuideMarkupTest, CodesBreakLinesAndMakeLinks) {
  const struct {
    std::string_view text;
    GuideText kind;
    std::string_view lines;
  } cases[] = {
      {"/n1/j2Headers//Footers Demos/j", GuideText::WithCodes, "<Headers/ 2><Footers 2>|<Demos 2>"},
      {"one/n2two/nthree", GuideText::WithCodes, "one|twothree"},
      {"/j3a/p b /l160", GuideText::WithCodes, "<a 3> b #160"},
      {"a word that has no room here", GuideText::Plain, "a word that has no|room here"},
      {"/b 1/2", GuideText::Plain, "/b 1/2"},
      {"end/", GuideText::WithCodes, "end/"},
  };
  for (const auto& c : cases) EXPECT_EQ(linesOf(c.text, c.kind), c.lines) << c.text;
  EXPECT_EQ(linesOf("1/n1 2/n1 3/n1 4", GuideText::WithCodes, 1, 40), " 2| 3");
}

TEST(TipFileTest, ABlankLineEndsAnEntry) {
  const struct {
    std::string text;
    std::string_view entry;
    std::size_t next;
  } cases[] = {
      {"one\n\n\ntwo", "one", 6},
      {"one\r\ntwo\n\nthree", "one\r\ntwo", 10},  // a blank line counts before other ends
      {"one\r\ntwo", "one", 5},
  };
  std::size_t end = 0;
  EXPECT_EQ(tipEntry(std::string(600, 'a'), end).size(), TipWindow);
  for (const auto& c : cases) {
    std::size_t next = 0;
    const std::string_view entry = tipEntry(c.text, next);
    EXPECT_EQ(entry, c.entry);
    EXPECT_EQ(next, c.next);
  }
}

}  // namespace fv
