#include "exchange/texts/plain_text.h"

#include "textedit/test_typing.h"

namespace fv {
namespace {

std::string read(std::string_view content, CopiedInto place = CopiedInto::NewText) {
  const Bytes file = asBytes(content);
  const ParagraphReader reader = readPlainText(file, place);
  std::string all;
  while (const auto paragraph = reader.next ? reader.next() : std::nullopt) {
    all += notationOf(StoryWords(paragraph->text)) + '/';
  }
  return all;
}

TEST(PlainText, ComesFromAnySystem) {
  using namespace std::string_view_literals;
  const TestTyping test;
  EXPECT_EQ(read("Caf\xC3\xA9\nat six\n"), "Caf\xE9/at six/");
  EXPECT_EQ(read("Caf\xE9\r\nat six"), "Caf\xE9/at six/");
  EXPECT_EQ(read("\xFF\xFE"
                 "C\0a\0f\0\xE9\0"sv),
            "Caf\xE9/");
  EXPECT_EQ(read("Caf\xC3\xA9, caf\xC3"), "Caf\xE9, caf/") << "cut within a letter";
  EXPECT_EQ(read("one\rtwo\vthree\n\ffour\ffive"), "one/two/three/four/five/");
  EXPECT_EQ(read("  one\n\n\ttwo"), "one//\ttwo/");
  EXPECT_EQ(read(" one\n", CopiedInto::Paragraph), " one//");
  EXPECT_EQ(read("\"Caf\xC3\x91\", \"'it's' so\""), latinOfUtf8("“CafÑ”, “‘it’s’ so”/"));
  EXPECT_EQ(read("soft\xC2\xADhyphen"), "soft^hyphen/") << "where a line may end";
  EXPECT_EQ(read("PK\3\4\0\0"sv), "");
}

TEST(PlainText, NamesAttributesBetweenItsLetters) {
  const TestTyping test;
  EXPECT_EQ(read("a\x1Dp 12pt a 6\x1E"
                 "b"),
            "a<114:240><153:6>b/");
  EXPECT_EQ(read("a\x1Dur 3 d 1 2 3\x1E"
                 "b"),
            "ab/");
  EXPECT_EQ(read("a\x1D" + std::string(90, 'b')), "a" + std::string(90, 'b') + "/");
}

}  // namespace
}  // namespace fv
