#include "platform/desktop/dialogs/printer_chooser.h"

#include <gtest/gtest.h>

namespace fv {
namespace {

TEST(PrinterChooserTest, PapersHaveTheNamesThatPeopleUse) {
  const struct {
    PrinterPaper paper;
    const char* text;
  } cases[] = {
      {{"iso_a4_210x297mm", 595.276, 841.89}, "A4 (210 x 297 mm)"},
      {{"na_index-4x6_4x6in", 288, 432}, "Index 4x6 (102 x 152 mm)"},
      {{"Letter", 612, 792}, "Letter (216 x 279 mm)"},
      {{"iso_a4_210x297mm_borderless", 595.276, 841.89}, "A4 borderless (210 x 297 mm)"},
      {{"custom_5x7in_5x7in", 360, 504}, "127 x 178 mm"},
  };
  for (const auto& c : cases) EXPECT_EQ(paperText(c.paper), c.text);
}

TEST(PrinterChooserTest, PagesGetThePaperOnWhichTheyLie) {
  const Printer printer{.papers = {{"A3", 842, 1191}, {"A4", 595, 842}, {"Letter", 612, 792}, {"A5", 420, 595}},
                        .defaultPaper = 2};
  const struct {
    PointF page;
    const char *chosen, *paper;
  } cases[] = {
      {{595.3, 841.9}, "", "A4"},
      {{841.9, 595.3}, "", "A4"},  // turned
      {{612, 792}, "", "Letter"},
      {{420, 595}, "", "Letter"},  // what lies in the printer does
      {{}, "", "Letter"},
      {{595.3, 900}, "", "A3"},
      {{2000, 2000}, "", "Letter"},
      {{595.3, 841.9}, "A5", "A5"},
      {{595.3, 841.9}, "of another printer", "A4"},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(paperOf(printer, {.paper = c.chosen}, c.page)->name, c.paper) << c.page.x << ' ' << c.chosen;
  }
}

}  // namespace
}  // namespace fv
