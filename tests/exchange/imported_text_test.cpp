#include "exchange/texts/imported_text.h"

#include "platform/testing/answers.h"
#include "shared/message_boxes.h"
#include "text/doors.h"
#include "text/flow/text_parts.h"
#include "text/stories/text_attributes.h"
#include "textedit/test_typing.h"

namespace fv {
namespace {

// Paragraphs whose look is that of new text, but for what change gives them.
ParagraphReader reading(std::vector<std::string> texts,
                        const std::function<void(ImportedParagraph&, std::size_t)>& change = {}) {
  std::vector<ImportedParagraph> all;
  for (const std::string& text : texts) {
    const StoryWords words = wordsOf(text);
    all.push_back({.look = defaultText().attributes, .text = {words.begin(), words.end()}});
    if (change) change(all.back(), all.size() - 1);
  }
  const auto next = std::make_shared<std::size_t>(0);
  return {.next = [all, next]() -> std::optional<ImportedParagraph> {
    if (*next == all.size()) return std::nullopt;
    return all[(*next)++];
  }};
}

TEST(ImportedText, ParagraphsBecomeBlocksWithTheirLook) {
  TestTyping test;
  const FramePageId frame = test.frame(1, 9);
  const auto change = [](ImportedParagraph& paragraph, std::size_t i) {
    if (i == 1) paragraph.look.alignment = 6;
    if (i == 1) paragraph.tabs = {1, 900, {{{500, TabKind::Right, '.'}}}};
    if (i == 3) paragraph.style = "Body", paragraph.spaceAbove = 30;
  };
  ASSERT_TRUE(importText(blocksOf(reading({"aaaa", "bbbb", "", "cccc"}, change)), {.frame = frame}));
  const std::vector<PageObject*> texts = StoryFlow(frame).texts();
  ASSERT_EQ(texts.size(), 3u);
  EXPECT_EQ(shownAttributes(texts[1]).alignment, 6);
  EXPECT_NE(shown(texts[1]).find("<93:500,558><94:900>"), std::string::npos) << shown(texts[1]);
  EXPECT_EQ(texts[2]->name, "Body");
  EXPECT_EQ(blockSpaceAbove(texts[2]), 30 + 240);  // of the empty line
  EXPECT_EQ(CheckStoryFlow(test.key(frame)), FlowFault::None);
}

// No text object takes it whole while it is read.
TEST(ImportedText, ALongParagraphStaysOne) {
  TestTyping test;
  constexpr std::ptrdiff_t Repetitions = 5000;
  const auto lengthen = [](ImportedParagraph& paragraph, std::size_t i) {
    const std::vector<StoryWord> part = paragraph.text;
    for (std::ptrdiff_t k = 1; i == 0 && k < Repetitions; ++k)
      paragraph.text.insert(paragraph.text.end(), part.begin(), part.end());
  };
  const FramePageId frame = test.frame(2, 5);
  Answers answers;
  answers.box(BoxAnswer::No);  // new pages?
  ASSERT_TRUE(importText(blocksOf(reading({"a<112:8>bbb cccc ", "dddd"}, lengthen)), {.frame = frame}));
  EXPECT_EQ(CheckStoryFlow(test.key(frame)), FlowFault::None);
  std::string all;
  for (PageObject* text : StoryFlow(frame).texts()) {
    if (!continuesBlock(text)) all += '/';
    all += shown(text);
    EXPECT_EQ(continuesBlock(text), bool(shownAttributes(text).style & TextStyleFlags::Bold));
  }
  EXPECT_EQ(std::ranges::count(all, 'a'), Repetitions);
  EXPECT_EQ(std::ranges::count(all, '/'), 2);
}

TEST(ImportedText, LinesJoinToParagraphs) {
  const TestTyping test;
  const auto make = [](ImportedParagraph& line, std::size_t i) {
    if (i == 1) line.look.size = 480;
  };
  const ParagraphReader joined = joiningLines(reading({"a<112:8>b", "c ", "d", "", "", "e"}, make));
  std::string all;
  while (const auto paragraph = joined.next()) all += notationOf(StoryWords(paragraph->text)) + '/';
  EXPECT_EQ(all, "a<112:8>b <112:0><114:480>c <114:200>d//e/");
}

TEST(ImportedText, AtTheCaretTheParagraphStaysAsItIs) {
  const TestTyping test;
  const auto center = [](ImportedParagraph& paragraph, std::size_t) {
    paragraph.look.alignment = 6;
    paragraph.look.size = 480;
  };
  const TextAttributes before = defaultText().attributes;
  const auto words = [&](std::vector<std::string> texts) {
    return notationOf(StoryWords(wordsOf(reading(std::move(texts), center), before)));
  };
  EXPECT_EQ(words({"a<112:8>b"}), "<114:480>a<112:8>b");
  EXPECT_EQ(words({"a<112:8>b", "c", "d"}), "<114:480>a<112:8>b¶<112:0><153:6>c¶<153:4>d");
}

}  // namespace
}  // namespace fv
