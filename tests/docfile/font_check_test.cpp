
#include "docfile/doors.h"
#include "docfile/records/publication_records.h"
#include "platform/testing/answers.h"
#include "text/test_text.h"

namespace fv {

// The lines of a text were broken with the fonts of another system.
TEST(FontCheckTest, TextsWhoseFontsLookDifferentNowAreBrokenAgain) {
  const struct {
    const char* name;
    int styles;  // that the font had there
    int version;
    bool again;
  } cases[] = {
      {"the same font", 0xFF, CurrentFileVersion, false},
      {"a substitute stood for it", 0x0F, CurrentFileVersion, true},
      {"it has a bold face now", 0xDD, CurrentFileVersion, true},
      {"an old file", 0xFF, 79, true},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    TestText test;
    PageObject* text = test.story("aaaa |bbbb", "<111:4><118:8000>");
    fontTable().entries[0].flags = std::uint16_t(c.styles);
    for (Page& page : test.publication().pages.slots) page.fontList = {1, 1};
    CheckPublicationFonts(c.version, true);
    EXPECT_EQ(paragraphs(text).find('|') == std::string::npos, c.again) << paragraphs(text);
  }
}

TEST(FontCheckTest, AFontOfAPrinterElsewhereIsMissing) {
  TestText test;
  fontTable().entries.push_back(
      {.name = "Of a Printer", .faceNumber = 2, .flags = 0x11 | FontFlags::DeviceFont, .device = 1});
  test.story("aaaa", "<111:8>");
  Answers answers;
  answers.box(BoxAnswer::Ok);
  CheckPublicationFonts(CurrentFileVersion, true);
  EXPECT_NE(answers.last().text.find("no longer available"), std::string::npos);
  CheckPublicationFonts(CurrentFileVersion, true);  // told once
  EXPECT_EQ(ListUsedFonts(), (std::vector<std::string>{"?Of a Printer"}));
}

TEST(FontCheckTest, AFontThatNoLetterHasAnyMoreIsNotListed) {
  TestText test;
  fontTable().entries.push_back({.name = "Of Before", .faceNumber = 2});
  test.story("<111:8><111:4>aaaa");
  EXPECT_EQ(ListUsedFonts(), (std::vector<std::string>{fontTable().entries[0].name}));
}

}  // namespace fv
