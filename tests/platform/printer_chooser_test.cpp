#include "platform/desktop/printer_chooser.h"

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
  };
  for (const auto& c : cases) EXPECT_EQ(paperText(c.paper), c.text);
}

}  // namespace
}  // namespace fv
