#include "writing/proofing/spelling_dialog.h"

#include <algorithm>
#include <map>
#include <set>

#include "frame/dialog_kit/dialog_registry.h"
#include "model/shown_page.h"
#include "platform/desktop/dialogs/default_button.h"
#include "shared/busy_cursor.h"
#include "shared/dialog_ids.h"
#include "shared/message_boxes.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "writing/proofing/dialog_place.h"
#include "writing/proofing/proposed_words.h"
#include "writing/proofing/skipped_words.h"
#include "writing/proofing/story_check.h"
#include "writing/proofing/typed_letters.h"
#include "writing/stories/story_window.h"

namespace fv {

namespace {

enum Item {
  Message = -3,
  Change = 13,
  ChangeAll = 14,
  Delete = 15,
  Ignore = 16,
  IgnoreAll = 17,
  Suggest = 18,
  Add = 19,
  Word = 101,
  ChangeTo = 102,
  Suggestions = 103,
};
enum Kind { Misspelt = 1, NoCapital = 3, Repeated = 4, TwoCapitals = 7, LoneSign = 8 };

struct Spelling {
  StoryCheck check;
  std::map<std::string, std::string> changed;  // by Change All
  std::set<std::string> ignored;               // by Ignore All
};

class SpellingDialog {
 public:
  explicit SpellingDialog(const Dialog& dialog) : dialog_(dialog), state_(dialogState<Spelling>(dialog)) {}

  void open() {
    placeBelowText(dialog_);
    RuleStates states;  // whatever the proof reader leaves out
    if (spellingOptions().repeatedWords) states.typesOff.insert(Repeated);
    state_.check.begin(checkRange(), CheckLevel::Spelling, std::move(states));
    goOn();
  }

  void command(int id, int notification) {
    if (id == ChangeTo && notification == Changed) showChange();
    if (id == Word && notification == Chosen) dialog_.item(ChangeTo).setText(dialog_.item(Word).entry(0));
    if (id == Suggestions && notification == Chosen) takeSuggestion();
    if (id == Suggestions && notification == DoubleClicked) return dialog_.send(Change);
    if (notification != Clicked) return;
    switch (id) {
      case Ignore:
        state_.check.ignore();
        return goOn();
      case IgnoreAll:
        return ignoreAll();
      case Change:
      case ChangeAll:
        return change(id == ChangeAll);
      case Delete:
        state_.check.correct("");
        return goOn();
      case Add:
        state_.check.learn();
        return goOn();
      case DialogCancel:
        return close();
      default:
        return;
    }
  }

 private:
  const ProofError& error() const { return state_.check.error(); }
  // What is decided for one such word can hold for all.
  bool isOfWord() const {
    static constexpr int Kinds[] = {Misspelt, NoCapital, TwoCapitals, LoneSign};
    return std::ranges::find(Kinds, error().kind) != std::end(Kinds);
  }

  // Does what was decided for all places of a word.
  bool findNext() {
    while (state_.check.findNext(dialog_) == CheckStep::Found) {
      const std::string word = state_.check.wrongText();
      const auto change = state_.changed.find(word);
      const bool isIgnored = error().kind == Misspelt && isSkipped(word, spellingOptions());
      if (isOfWord() && change != state_.changed.end()) {
        state_.check.correctForGood(change->second);
      } else if (isIgnored || (isOfWord() && state_.ignored.contains(word))) {
        state_.check.ignore();
      } else {
        return true;
      }
    }
    return false;
  }

  void goOn() {
    if (findNext()) return show();
    ShowMessageId(StringId::SpellCheckComplete, BoxOk | BoxInformation, {},
                  dialog_.isVisible() ? dialog_.window() : editorWindow());
    dialog_.close(DialogOk);
  }

  void show() {
    const std::string word = utf8OfLatin(state_.check.wrongText());
    const bool isMisspelt = error().kind == Misspelt, isRepeated = error().deletes;
    const Control words = dialog_.item(Word), list = dialog_.item(Suggestions);
    dialog_.item(Message).setText(error().message);
    words.clear();
    words.add(word);
    list.clear();
    for (const std::string& each : isMisspelt ? proposedWords(state_.check.wrongText()) : error().alternatives)
      list.add(utf8OfLatin(each));
    list.select(list.count() > 0 ? 0 : -1);
    dialog_.item(ChangeTo).setText(list.count() > 0 ? list.entry(0) : word);
    dialog_.item(Delete).show(isRepeated);
    dialog_.item(ChangeAll).show(!isRepeated);
    dialog_.item(Add).enable(isMisspelt);
    dialog_.item(Suggest).enable(false);  // all have come at once
    showChange();
    const int wanted = isRepeated ? Delete : list.count() > 0 ? Change : Ignore;
    makeDefault(dialog_.item(wanted));
    dialog_.item(wanted).focus();
  }

  void showChange() {
    const bool canChange = !error().deletes && !dialog_.item(ChangeTo).text().empty();
    dialog_.item(Change).enable(canChange);
    dialog_.item(ChangeAll).enable(canChange && isOfWord());
  }
  void takeSuggestion() {
    const Control list = dialog_.item(Suggestions);
    dialog_.item(ChangeTo).setText(list.entry(list.selected()));
  }

  void change(bool everywhere) {
    const std::optional<std::string> by = lettersToPutIn(dialog_, ChangeTo);
    if (!by) return;
    if (everywhere) {
      state_.changed[state_.check.wrongText()] = *by;  // the first one is changed when it is found again
    } else {
      state_.check.correct(*by);
    }
    goOn();
  }

  void ignoreAll() {
    if (isOfWord()) {
      state_.ignored.insert(state_.check.wrongText());
    } else {
      state_.check.ignoreRule();
    }
    goOn();
  }

  // Change All holds for the rest of the text, too.
  void close() {
    if (!state_.changed.empty()) {
      const BusyScope busy;
      state_.check.stopAsking();
      while (findNext()) state_.check.ignore();
    } else {
      state_.check.end();
    }
    dialog_.close(DialogCancel);
  }

  Dialog dialog_;
  Spelling& state_;
};

}  // namespace

void registerSpellingDialog() {
  registerDialogs({DialogId::CheckSpelling},
                  {.opening =
                       [](const Dialog& dialog) {
                         SpellingDialog(dialog).open();
                         return false;  // the focus is in its place
                       },
                   .command = [](const Dialog& dialog, int id,
                                 int notification) { SpellingDialog(dialog).command(id, notification); },
                   .closed = [](const Dialog&) { uncoverText(); }});
}

}  // namespace fv
