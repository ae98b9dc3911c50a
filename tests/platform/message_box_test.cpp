#include "platform/desktop/dialogs/message_box.h"

#include <gtest/gtest.h>

#include "platform/testing/answers.h"
#include "platform/testing/test_application.h"

namespace fv {
namespace {

TEST(MessageBoxTest, KeysAnswerIt) {
  const struct {
    const char* name;
    unsigned type;
    std::vector<Key> keys;
    BoxAnswer answer;
  } cases[] = {
      {"the first button is the default one", BoxYesNo, {Key::Enter}, BoxAnswer::Yes},
      {"or the second", BoxYesNoCancel | BoxSecondDefault, {Key::Enter}, BoxAnswer::No},
      {"the button with the focus goes before it", BoxRetryCancel, {Key::Tab, Key::Enter}, BoxAnswer::Cancel},
      {"a letter presses its button", BoxYesNoCancel, {keyOf('n')}, BoxAnswer::No},
      {"Escape cancels", BoxOkCancel | BoxStop, {Key::Escape}, BoxAnswer::Cancel},
      {"Escape closes a message", BoxStop, {Key::Escape}, BoxAnswer::Ok},
      {"Escape leaves things as they are", BoxYesNo | BoxQuestion, {Key::Escape}, BoxAnswer::No},
  };
  TestApplication app;
  const Window window = app.openWindow();
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    Answers answers;
    answers.byHand();
    for (const Key key : c.keys) app.player.key(key);
    EXPECT_EQ(showMessageBox(window, {.text = "Save changes?", .type = c.type}), c.answer);
    window.activate();
    app.player.run();  // lets the key go
  }
}

TEST(MessageBoxTest, WhoeverWritesDoesNotAnswerIt) {
  TestApplication app;
  const Window window = app.openWindow();
  Answers answers;
  answers.byHand();
  std::optional<BoxAnswer> answer;
  const Canvas text = Canvas::create(window.content(), {0, 0, 200, 100}, {});
  text.setHandlers({.character = [&](const CharacterEvent& letter) {
    const bool asks = letter.character == 'a' || letter.character == '\r';
    if (asks) answer = showMessageBox(window, {.text = "Save?", .type = BoxYesNo});
    return true;
  }});
  text.show(true);
  text.focus();
  app.player.type("a new y").key(Key::Enter).wait(1000);
  app.player.then([&] { EXPECT_FALSE(answer) << "it is still open"; }).type("n").run();
  EXPECT_EQ(answer, BoxAnswer::No);
  answers.byHand();
  answer.reset();
  app.player.key(Key::Enter).type("n").run();
  EXPECT_EQ(answer, BoxAnswer::No) << "who presses a button with Enter wrote nothing";
}

TEST(MessageBoxTest, ScriptsAnswerItAndSeeWhatWasAsked) {
  Answers answers;
  answers.box(BoxAnswer::No).box(BoxAnswer::Ok);
  EXPECT_EQ(showMessageBox({}, {.text = "Save changes?", .caption = "Folvanta", .type = BoxYesNoCancel}),
            BoxAnswer::No);
  EXPECT_EQ(showMessageBox({}, {.text = "Done."}), BoxAnswer::Ok);
  ASSERT_EQ(answers.asked().size(), 2u);
  EXPECT_EQ(answers.asked()[0].text, "Save changes?");
  EXPECT_EQ(answers.asked()[0].caption, "Folvanta");
  EXPECT_EQ(answers.asked()[0].type, unsigned(BoxYesNoCancel));
}

TEST(MessageBoxTest, AQuestionWithoutItsAnswerIsAFailure) {
  std::vector<std::string> failures;
  setAnswerFailure([&](const std::string& what) { failures.push_back(what); });
  EXPECT_EQ(showMessageBox({}, {.text = "Save?", .type = BoxYesNoCancel}), BoxAnswer::Cancel);
  {
    Answers answers;
    answers.box(BoxAnswer::Yes).menu(5);
    EXPECT_EQ(showMessageBox({}, {.text = "Done."}), BoxAnswer::Ok) << "a message has no Yes";
  }
  setAnswerFailure([](const std::string& what) { ADD_FAILURE() << what; });
  EXPECT_EQ(failures.size(), 3u) << "no answer, a wrong one, and one that nobody asked for";
}

}  // namespace
}  // namespace fv
