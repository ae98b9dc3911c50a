#include "text/stories/text_state.h"

#include "model/objects/object_kinds.h"
#include "test_text.h"
#include "text/stories/story_writing.h"

namespace fv {

TEST(TextStateTest, StatesStandOnAStack) {
  TestText test;
  PageObject* text = test.story("a");
  TextState& base = currentTextState();
  PopTextState();
  EXPECT_EQ(&currentTextState(), &base);

  for (int i = 0; i < 5; ++i) EXPECT_EQ(PushTextStateAtStart(text).object, text);
  EXPECT_TRUE(test.errors.empty());
  TextState& fifth = currentTextState();
  EXPECT_NE(&PushTextStateAtStart(text), &fifth);  // one of its own, so nothing is overwritten
  EXPECT_EQ(test.errors, std::vector<int>{4391});
  for (int i = 0; i < 6; ++i) PopTextState();
  EXPECT_EQ(&currentTextState(), &base);
}

TEST(TextStateTest, PlacesMoveWithWhatAnotherStateWrites) {
  TestText test;
  PageObject* text = test.story("One two", "<114:240>");
  TextState& edited = currentTextState();
  BeginTextState(edited, text);
  CursorToWord(edited, 11);  // "w"
  edited.selectionStart = 9;
  {
    TextReading reading(text);
    CursorToTextStart(*reading);
    PutStoryString(*reading, "and ");
    CursorToStoryStart(*reading);
    PutStoryCodeArgs(*reading, StoryCode::Size, {480});
    PutStoryCodeArgs(*reading, StoryCode::Slant, {100});
  }
  EXPECT_EQ(shown(text), "<1><119:100><114:480><2><61:1>and One two<61:2><3>");
  EXPECT_EQ(edited.cursor.position, 17);
  EXPECT_EQ(edited.cursor.word, 'w');
  EXPECT_EQ(edited.selectionStart, 15);
  EXPECT_EQ(edited.textStart.position, 5);
  EXPECT_EQ(edited.textStart.attributes.size, 480);
}

TEST(TextStateTest, AStateLetsGoOfATextThatIsFreed) {
  TestText test;
  PageObject* text = test.story("a");
  BeginTextState(currentTextState(), text);
  FreePageObject(text);
  EXPECT_EQ(currentTextState().object, nullptr);
  EXPECT_EQ(StepCursorForward(currentTextState()), WordKind::Code);
  EXPECT_FALSE(PutStoryChar(currentTextState(), 'a'));
}

TEST(TextStateTest, TheStartOfAStoryIsChecked) {
  TestText test;
  const std::pair<const char*, std::vector<int>> cases[] = {{"<1><2>a<3>", {}},
                                                            {"<61:4><1><2>a<3>", {}},
                                                            {"<61:5><1><2>a<3>", {4586}},
                                                            {"<2>a<3>", {4588}},
                                                            {"a<2><3>", {4587}}};
  for (const auto& [words, errors] : cases) {
    test.errors.clear();
    PushTextState(test.words(words), StoryReading::Rewound);
    PopTextState();
    EXPECT_EQ(test.errors, errors) << words;
  }
}

}  // namespace fv
