#include "model/objects/attributes.h"
#include "model/objects/object_kinds.h"
#include "model/standard_objects.h"
#include "shared/attribute_ids.h"
#include "test_story_selection.h"
#include "text/flow/text_parts.h"
#include "text/lines/column_heights.h"
#include "textedit/looks/named_styles.h"
#include "textedit/looks/selection_bracket.h"
#include "textedit/looks/style_followers.h"

namespace fv {

struct TestSpaces : TestStorySelection {
  using TestStorySelection::TestStorySelection;

  // "^" before a paragraph with space above it.
  std::string spaced() {
    std::string all;
    const std::vector<PageObject*> texts = StoryFlow(frame).texts();
    for (PageObject* text : texts) {
      if (text != texts.front() && !continuesParagraph(text)) all += '/';
      if (blockSpaceAbove(text) > 0) all += '^';
      for (const TextItem& item : textItems(*text->as<TextData>())) {
        if (const char sign = signOf(text, item)) all += sign;
      }
    }
    return all;
  }
};

TEST(ParagraphCuts, SpaceAboveBelongsToTheParagraphsThatAreSelected) {
  const struct {
    const char* text;
    int start, end;
    const char* after;
  } cases[] = {
      {"aaaa¶bbbb cccc dddd¶eeee", 7, 7, "aaaa/^bbbb cccc dddd/eeee"},
      {"aaaa¶bbbb cccc dddd¶eeee", 17, 17, "aaaa/^bbbb cccc dddd/eeee"},
      {"aaaa¶bbbb cccc dddd¶eeee", 2, 17, "^aaaa/^bbbb cccc dddd/eeee"},
      {"¶bbbb cccc dddd¶eeee", 3, 3, "/^bbbb cccc dddd/eeee"},
      {"¶bbbb cccc dddd¶eeee", 0, 0, "^/bbbb cccc dddd/eeee"},
  };
  const struct { int columns, lines, linesOfNext; } frames[] = {{1, 20, 1}, {2, 2, 9}};
  for (const auto& where : frames) {
    for (const auto& each : cases) {
      SCOPED_TRACE(each.after);
      TestSpaces test(where.columns, where.lines, where.linesOfNext);
      test.write(test.frame, {each.text});
      const std::string before = test.spaced();
      test.select(each.start, each.end);
      const std::string selected = test.marked();
      EXPECT_TRUE(changeSelection(AttributeId::SpaceAbove, 50));
      EXPECT_EQ(test.spaced(), each.after);
      EXPECT_EQ(test.marked(), selected);
      UndoLastStep();
      EXPECT_EQ(test.spaced(), before);
    }
  }
}

TEST(ParagraphCuts, AParagraphThatReturnBeginsHasTheSpaceToo) {
  TestSpaces test(1, 20, 1);
  test.write(test.frame, {"aaaa¶bbbb"});
  setAttribute(AttributeId::SpaceAbove, StoryFlow(test.frame).texts().front(), 50);
  test.select(4, 4);
  insertParagraphEnd();
  TextEditInsertChar('c');
  EXPECT_EQ(test.spaced(), "^aaaa/^c/bbbb");
  EXPECT_EQ(test.marked(), "aaaa/c_/bbbb");
  UndoLastStep();
  EXPECT_EQ(test.spaced(), "^aaaa/bbbb");
  EXPECT_EQ(test.marked(), "aaaa_/bbbb");
}

TEST(ParagraphCuts, ReturnInsteadOfWordsAtTheEndOfAColumnBeginsOneParagraph) {
  const struct {
    int start, end;
    const char* after;
  } cases[] = {
      {7, 10, "^aaaa bb/^cccc dddd eeee ffff gggg hhhh iiii jjjj"},
      {3, 27, "^aaa/^ff gggg hhhh iiii jjjj"},
      {28, 40, "^aaaa bbbb cccc dddd eeee fff/^iiii jjjj"},
  };
  for (const auto& each : cases) {
    TestSpaces test(3, 2, 9);
    test.write(test.frame, {"aaaa bbbb cccc dddd eeee ffff gggg hhhh iiii jjjj"});
    test.select(0, 0);
    changeSelection(AttributeId::SpaceAbove, 50);
    test.select(each.start, each.end);
    insertParagraphEnd();
    EXPECT_EQ(test.spaced(), each.after);
  }
}

TEST(ParagraphCuts, AStyleGivesItsSpaceToEachParagraph) {
  const auto giveSpace = [] {
    std::vector<StyleDraft> drafts(1);
    drafts[0] = {"Heading", duplicateObject(*FindNamedStyle("Heading"))};
    setAttribute(AttributeId::SpaceAbove, drafts[0].style.get(), 50);
    commitStyles(std::move(drafts));
  };
  for (const bool spaceComesLater : {false, true}) {
    for (const int lines : {20, 2}) {
      TestSpaces test(2, lines, 9);
      AddStyle(ObjectKindCode::Text, "Heading");
      if (!spaceComesLater) giveSpace();
      test.write(test.frame, {"aaaa¶bbbb cccc dddd¶eeee¶ffff"});
      test.select(7, 22);
      ApplyNamedStyle("Heading");
      if (spaceComesLater) giveSpace();
      RunPendingReflow(ViewUpdate::Now);
      EXPECT_EQ(test.spaced(), "aaaa/^bbbb cccc dddd/^eeee/ffff");
      UndoLastStep();
      EndObjectEdit();
      EditTextObject(PageBoxItem(test.frame));
      ApplyNamedStyle("Heading");
      if (spaceComesLater) giveSpace();
      RunPendingReflow(ViewUpdate::Now);
      EXPECT_EQ(test.spaced(), "^aaaa/^bbbb cccc dddd/^eeee/^ffff");
    }
  }
}

TEST(ParagraphCuts, WhatStandsBehindDeletedTextKeepsItsPlace) {
  TestSpaces test(1, 20, 1);
  test.write(test.frame, {"aaaa", "bbbb¶cccc"});
  setAttribute(AttributeId::SpaceAbove, StoryFlow(test.frame).texts().back(), 50);
  ASSERT_EQ(test.spaced(), "aaaa/^bbbb/cccc");
  test.select(2, 7);
  test.press("Backspace");
  EXPECT_EQ(test.spaced(), "aabb/cccc");
}

}  // namespace fv
