#include "storyeditor/editor.h"

#include <gtest/gtest.h>

#include <random>

#include "platform/desktop/event_loop.h"
#include "platform/testing/player.h"
#include "storyeditor/commands.h"
#include "storyeditor/correcting.h"
#include "storyeditor/information.h"
#include "storyeditor/test_host.h"
#include "storyeditor/transfer_text.h"
#include "storyeditor/typing.h"

namespace fv::storyeditor {

class StoryEditorTest : public testing::Test, protected TestApplication {
 protected:
  StoryEditorTest() : window(openWindow({700, 500})) {}
  ~StoryEditorTest() {
    if (editor) CloseEdit(editor);
  }

  void open(const std::string& text) {
    if (editor) CloseEdit(editor);
    editor = CreateEdit(window.content(), host, {.text = coded(text)});
    editor->focus();
    handleWaitingEvents();
  }

  // What the program gets back: the first letter of each state, and the text.
  std::vector<std::string> returned() {
    std::vector<std::string> told;
    for (const ReturnedBlock& block : editor->returnStory()) {
      told.push_back(std::string(1, "UCND"[block.state]) + ' ' + readable(block.text));
    }
    return told;
  }

  Window window;
  TestHost host;
  StoryEditor* editor = nullptr;
};

using Blocks = std::vector<std::string>;

TEST_F(StoryEditorTest, OnlyChangedBlocksComeBack) {
  const std::string three = "{b\"A\" 1,1}{e}one|{b\"A\" 1,2}{e}two|{b\"A\" 1,3}{e}three|";
  const Blocks none = {"U {b\"A\" 1,1}{e}", "U {b\"A\" 1,2}{e}", "U {b\"A\" 1,3}{e}"};
  open(three);
  EXPECT_EQ(returned(), none);

  player.key(Key::Down).type("x").run();
  EXPECT_EQ(returned(), (Blocks{none[0], "C {b\"A\" 1,2}{e}xtwo|", none[2]}));
  EXPECT_EQ(host.changes, 1);

  open(three);
  player.key(Key::Right).key(Key::Enter).run();
  EXPECT_EQ(returned(), (Blocks{"C {b\"A\" 1,1}{e}o|", "N {b\"A\" 1,1}{e}ne|", none[1], none[2]}));

  open(three);
  player.key(Key::Enter).run();
  EXPECT_EQ(returned(), (Blocks{"C {b\"A\" 1,1}{e}|", "N {b\"A\" 1,1}{e}one|", none[1], none[2]}));

  open(three);
  player.key(Key::Down).key(Key::Enter).run();
  EXPECT_EQ(returned(), (Blocks{"C {b\"A\" 1,1}{e}one||", none[1], none[2]}));

  open(three);
  editor->run(EditorCommand::SelectAll);
  player.key(Key::Delete).run();
  EXPECT_EQ(returned(), (Blocks{"C {b\"A\" 1,3}{e}|", "D {b\"A\" 1,1}{e}", "D {b\"A\" 1,2}{e}"}));
  editor->run(EditorCommand::Undo);
  EXPECT_EQ(returned(), none);
}

TEST_F(StoryEditorTest, UndoNeverLosesWhatWasTyped) {
  open("{b\"A\" 1,1}{e}|");
  player.type("a whole morning").run();
  player.key(Key::Home, {true}).type("x").run();
  EXPECT_EQ(returned(), (Blocks{"C {b\"A\" 1,1}{e}x|"}));
  editor->run(EditorCommand::Undo);
  EXPECT_EQ(returned(), (Blocks{"C {b\"A\" 1,1}{e}a whole morning|"}));
  editor->run(EditorCommand::Undo);
  EXPECT_EQ(returned(), (Blocks{"C {b\"A\" 1,1}{e}x|"}));
}

TEST_F(StoryEditorTest, AStyleReachesTheTouchedParagraphsAlone) {
  open("{b\"A\" 1,1}{e}one|two|three|{b\"A\" 1,2}{e}four|");
  player.key(Key::Down).run();
  editor->applyStyle(coded("{b\"B\" 0,0}{e}"));
  EXPECT_EQ(returned(),
            (Blocks{"C {b\"A\" 1,1}{e}one|", "N {b\"B\" 1,1}{e}two|", "N {b\"A\" 1,1}{e}three|", "U {b\"A\" 1,2}{e}"}));
  EXPECT_EQ(editor->shownLook().paragraphStyle, "B");
  player.key(Key::Down, {true}).run();  // up to the start of the next one
  EXPECT_EQ(editor->shownLook().paragraphStyle, "B");
  editor->applyStyle(coded("{b\"C\" 0,0}{e}"));
  EXPECT_EQ(returned()[1], "N {b\"C\" 1,1}{e}two|");
  EXPECT_EQ(returned()[2], "N {b\"A\" 1,1}{e}three|");

  open("{b\"A\" 1,1}{e}{p200}plain and {s8}bold{e}{p200} words|");
  editor->applyStyle(coded("{b\"B\" 0,0}{p300*}{e}"));
  EXPECT_EQ(returned()[0], "C {b\"B\" 1,1}{p300*}{e}plain and {s8}bold{e} words|");
}

TEST_F(StoryEditorTest, LooksGoToTheSelectionOrToWhatIsTypedNext) {
  open("{b\"A\" 1,1}{e}one two|");
  editor->run(EditorCommand::LineEnd);
  editor->run(EditorCommand::Bold);
  player.type("!").run();
  EXPECT_EQ(editor->shownLook().style, StoryStyle::Bold);
  EXPECT_EQ(editor->selectWord(), "two!");
  EXPECT_EQ(editor->shownLook().style, 0);  // not every letter is bold
  editor->applySize(300);
  editor->applyFace("Liberation Sans");
  EXPECT_EQ(returned(), (Blocks{"C {b\"A\" 1,1}{e}one {p300}{f1}two{s8}!{e}|"}));
}

TEST(AutoCorrect, KeepsCapitalsAndBeginsSentences) {
  const AutoCorrections corrections{true, ".!?", {{"teh", "the"}, {"i", "I"}}};
  struct Case {
    const char* word;
    char before;
    const char* right;
  };
  for (const Case& c :
       {Case{"teh", 'a', "the"}, Case{"TEH", 'a', "THE"}, Case{"Teh", 'a', "The"}, Case{"teh", '.', "The"},
        Case{"(teh)", ',', "(the)"}, Case{"tehran", 'a', ""}, Case{"word", '!', "Word"}, Case{"i", 'a', "I"},
        Case{"word", 0, "Word"}, Case{"word", 'a', ""}}) {
    EXPECT_EQ(correctedWord(c.word, c.before, corrections), c.right) << c.word << ' ' << c.before;
  }
}

TEST_F(StoryEditorTest, TypingCorrectsWordsAndQuotes) {
  host.corrections.on = true;
  open("{b\"A\" 1,1}{e}|");
  player.type("teh \"cat\" sat. on ... teh mat ").run();
  EXPECT_EQ(returned(), (Blocks{"C {b\"A\" 1,1}{e}The \x93"
                                "cat\x94 sat. On ... the mat |"}));
}

TEST_F(StoryEditorTest, LettersOfOtherLanguagesBecomeTheNearestOnes) {
  open("{b\"A\" 1,1}{e}|");
  player.type("Łodź").run();
  EXPECT_EQ(returned(), (Blocks{"C {b\"A\" 1,1}{e}Lodz|"}));
}

TEST_F(StoryEditorTest, ReplacementsOfACheckStayInTheirRange) {
  open("{b\"A\" 1,1}{e}a cat|the category, cat|{b\"A\" 1,2}{e}Cat|");
  EXPECT_EQ(editor->beginPass(PassRange::Selection), PassRange::FromCaret);
  EXPECT_EQ(readable(editor->nextChunk().value()), "a cat|");
  editor->replaceInChunk(0, 1, "one");
  editor->replaceInChunk(4, 3, "dog");
  EXPECT_EQ(readable(editor->nextChunk().value()), "the category, cat|");
  editor->restartPass();
  int found = 0;
  while (editor->findNext("cat", {.wholeWord = true})) ++found, editor->replaceMatch("cow", false);
  EXPECT_EQ(found, 2);
  editor->endPass();
  EXPECT_EQ(returned(), (Blocks{"C {b\"A\" 1,1}{e}one dog|the category, cow|", "C {b\"A\" 1,2}{e}cow|"}));
}

TEST(StoryLength, CountsWordsAndBlanks) {
  TestHost host;
  for (const auto& [text, length] : {std::pair{"|", StoryLength{0, 0}}, {"two words|", {2, 9}}, {"a  b|c|", {3, 5}}}) {
    EXPECT_EQ(lengthOf(readStory(coded(text), std::make_shared<Looks>(host))), length) << text;
  }
}

// A story of letters and paragraph ends in one string, edited alike. Lines must be those of a new layout after each
// step.
TEST_F(StoryEditorTest, RandomEditsAgreeWithAPlainText) {
  for (unsigned seed = 0; seed < 20; ++seed) {
    std::mt19937 random(seed);
    const auto upTo = [&](int most) { return int(random() % unsigned(most + 1)); };
    std::string text, given;
    for (int block = 0; block < 4; ++block) {
      given += "{b\"A\" 1," + std::to_string(block) + "}{e}";
      for (int word = upTo(40); word >= 0; --word) {
        const std::string letters =
            std::string(std::size_t(1 + upTo(9)), char('a' + upTo(25))) + (upTo(12) ? " " : "|");
        text += letters;
        given += (upTo(9) ? "" : upTo(1) ? "{s8}" : "{s0}") + letters;
      }
      text += '|';
      given += '|';
    }
    Editor tested(host, {.text = coded(given)});
    tested.canvas = window.content();
    layOutAnew(tested);
    std::size_t caret = 0, anchor = 0;
    const auto offsetOf = [&](Place place) {
      int offset = place.at;
      for (int i = 0; i < place.block; ++i) offset += int(tested.story[i].letters.size());
      return std::size_t(offset);
    };
    const auto placeOf = [&](std::size_t offset) {
      Place place;
      while (offset >= tested.story[place.block].letters.size()) offset -= tested.story[place.block++].letters.size();
      return Place{place.block, int(offset)};
    };
    for (int step = 0; step < 150; ++step) {
      const std::string where = "seed " + std::to_string(seed) + " step " + std::to_string(step);
      const std::size_t first = std::min(caret, anchor), last = std::max(caret, anchor);
      switch (upTo(6)) {
        case 0:
          caret = std::size_t(upTo(int(text.size()) - 1));
          anchor = upTo(1) ? caret : std::size_t(upTo(int(text.size()) - 1));
          select(tested, placeOf(anchor), placeOf(caret));
          break;
        case 1:
          typeEnter(tested, false);
          text.replace(first, last - first, "|");
          caret = anchor = first + 1;
          break;
        case 2:
          typeBackspace(tested);
          if (first != last) {
            text.erase(first, last - first);
            caret = first;
          } else if (caret > 0) {
            text.erase(--caret, 1);
          }
          anchor = caret;
          break;
        case 3:
          typeDelete(tested);
          if (first != last) {
            text.erase(first, last - first);
          } else if (caret + 1 < text.size()) {
            text.erase(caret, 1);
          }
          caret = anchor = first;
          break;
        case 4:
          runCommand(tested, EditorCommand::Bold, true, false);
          break;
        default:
          typeLetter(tested, 'x');
          text.replace(first, last - first, "x");
          caret = anchor = first + 1;
      }
      std::string now;
      for (int i = 0; i < tested.story.size(); ++i) now += readable(tested.story[i].letters);
      ASSERT_EQ(now, text) << where;
      ASSERT_EQ(offsetOf(tested.caret), caret) << where;
      ASSERT_EQ(offsetOf(tested.anchor), anchor) << where;
      LineLayout fresh;
      fresh.setLook(tested.view, tested.lines.width());
      fresh.layOut(tested.story);
      ASSERT_EQ(fresh.lines().size(), tested.lines.lines().size()) << where;
      for (std::size_t i = 0; i < fresh.lines().size(); ++i) {
        const Line &a = fresh.lines()[i], &b = tested.lines.lines()[i];
        ASSERT_TRUE(a.place() == b.place() && a.length == b.length && a.top == b.top) << where << " line " << i;
      }
    }
  }
}

}  // namespace fv::storyeditor
