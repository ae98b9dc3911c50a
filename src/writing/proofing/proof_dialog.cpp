/*
 * Proof reading runs here as a loop: look for the next fault, show it, let the user deal with it,
 * go on. A ProofDialog is made anew for each event and holds a handle and a reference alone, so
 * what must last between events stands in the Proofing state of the dialog. goOn() reads a portion
 * of sentences and then shows a fault, sets a timer for the next portion, or reports the end and
 * closes. Commands that settle a fault tell the StoryCheck first and call goOn() after.
 */
#include "writing/proofing/proof_dialog.h"

#include <algorithm>

#include "frame/dialog_kit/dialog_registry.h"
#include "model/shown_page.h"
#include "platform/desktop/dialogs/default_button.h"
#include "platform/desktop/windows/event_loop.h"
#include "shared/dialog_ids.h"
#include "shared/message_boxes.h"
#include "shared/program_hub.h"
#include "shared/story_signs.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "writing/proofing/dialog_place.h"
#include "writing/proofing/proposed_words.h"
#include "writing/proofing/story_check.h"
#include "writing/proofing/typed_letters.h"
#include "writing/stories/story_window.h"

namespace fv {

namespace {

enum Item {
  Ignore = 3,
  Correct = 4,
  Add = 6,
  Explain = 7,
  IgnoreRule = 8,
  SkipSentence = 9,
  ExplanationText = 90,
  SentenceText = 101,
  Problem = 102,
  Alternatives = 103,
};
// The kind whose alternatives come from the dictionary and not from the error itself. It can be
// learnt, but has no rule to ignore.
constexpr int Misspelt = 1;

// The sentence as a field shows it: without index marks, with dots for each text field.
struct ShownSentence {
  std::string letters;
  // Ascending, and one longer than letters, so that the end of a fault can be looked up as well.
  std::vector<int> places;  // of each letter, and the end

  // With an index mark at place 2 of five bytes, letters has four entries and places is 0, 1, 3,
  // 4, 5.
  explicit ShownSentence(const std::string& sentence) {
    constexpr char Dots = char(133);
    for (int i = 0; i < int(sentence.size()); ++i) {
      const char letter = sentence[std::size_t(i)];
      if (letter == sign::IndexMark) continue;
      // Without the cast, letters above 127 would be negative where char is signed, and would all
      // turn into blanks.
      const bool isBlank = isFixedSpace(letter) || std::uint8_t(letter) < ' ';
      letters += letter == sign::Field ? Dots : isBlank ? ' ' : letter;
      places.push_back(i);
    }
    places.push_back(int(sentence.size()));
  }
  // The place of a mark that was left out gives the next letter that is shown.
  int find(int place) const { return int(std::ranges::lower_bound(places, place) - places.begin()); }
};

struct Proofing {
  StoryCheck check;
  std::string shown;  // as the field held it before the user changed it
};
// Carries the text to the second dialog, whose opening function gets nothing but its own handle.
struct Explanation {
  std::string text;
};

class ProofDialog {
 public:
  explicit ProofDialog(const Dialog& dialog) : dialog_(dialog), state_(dialogState<Proofing>(dialog)) {}

  void open() {
    placeBelowText(dialog_);
    state_.check.begin(checkRange(), CheckLevel::All, ruleStates(formality()));
    constexpr int SentencesUnseen = 200;  // the dialog is not shown for a short text without a fault
    goOn(SentencesUnseen);
  }

  // The address of the state is the key under which goOn() starts its timer.
  void stopReading() { stopTimers(&state_); }

  void command(int id, int notification) {
    if (id == SentenceText && notification == Changed) showCorrect();
    if (id == Alternatives && notification == DoubleClicked) correct();
    if (notification != Clicked) return;
    switch (id) {
      case Ignore:
        state_.check.ignore();
        return goOn();
      case SkipSentence:
        state_.check.skipSentence();
        return goOn();
      case IgnoreRule:
        return ignoreRule();
      case Correct:
        return correct();
      case Add:
        state_.check.learn();
        return goOn();
      case Explain:
        // Must be stored before the dialog runs, as that reads it while opening.
        session().part<Explanation>().text = error().explanation;
        RunModalDialog(dialog_.window(), DialogId::ProofReaderExplanation);
        return dialog_.activate();  // not every desktop gives the keys back by itself
      case DialogCancel:
        state_.check.end();
        return dialog_.close(DialogCancel);
      default:
        return;
    }
  }

 private:
  const ProofError& error() const { return state_.check.error(); }

  // A long text without a fault takes its time; the user can close the dialog between two portions.
  void goOn(int sentences = 20) {
    // The timer that led here, or one still waiting, ends first, so that portions never overlap.
    stopReading();
    const CheckStep step = state_.check.findNext(dialog_, sentences);
    if (step == CheckStep::Found) return show();
    if (step == CheckStep::Paused) {
      showReading();
      constexpr int Pause = 10;
      // The dialog is captured by value: this ProofDialog is a temporary and gone when the timer
      // fires.
      return startTimer(&state_, 1, Pause, [dialog = dialog_] { ProofDialog(dialog).goOn(); });
    }
    // When the first portion reaches the end without a fault, the dialog was never shown, and the
    // message belongs to the editor.
    ShowMessageId(StringId::ProofReadComplete, BoxOk | BoxInformation, {},
                  dialog_.isVisible() ? dialog_.window() : editorWindow());
    dialog_.close(DialogOk);
  }

  void showReading() {
    const Control sentence = dialog_.item(SentenceText), problem = dialog_.item(Problem);
    // A disabled field means that an earlier portion has cleared everything already.
    if (!sentence.isEnabled()) return;
    problem.setText("");
    // The focus moves away before the controls are disabled, or the keys would go to one that
    // can't take them.
    problem.focus();
    dialog_.item(Alternatives).clear();
    sentence.setText("");
    for (const int item : {int(SentenceText), int(Alternatives)}) dialog_.item(item).enable(false);
    for (const int button : {Ignore, SkipSentence, Correct, Add, IgnoreRule, Explain}) {
      dialog_.item(button).enable(false);
    }
  }

  void show() {
    const ShownSentence sentence(state_.check.sentence());
    const Control text = dialog_.item(SentenceText);
    // Places in the story become places in the field: with one mark at place 2, a fault at 5 of
    // length 3 is selected from 4 to 7.
    const int start = sentence.find(error().start), end = sentence.find(error().start + error().length);
    text.setText(utf8OfLatin(sentence.letters));
    // Read back from the field, so that what the control itself makes of the text doesn't count as
    // an edit.
    state_.shown = text.text();
    text.selectText(start, end);
    dialog_.item(Problem).setText(error().message);
    fillAlternatives();
    for (const int item : {int(SentenceText), int(Ignore), int(SkipSentence)}) dialog_.item(item).enable(true);
    dialog_.item(Explain).enable(!error().explanation.empty());
    dialog_.item(Add).enable(error().kind == Misspelt);
    dialog_.item(IgnoreRule).enable(error().kind != Misspelt);
    showCorrect();
    const int wanted = canCorrect() ? Correct : Ignore;
    makeDefault(dialog_.item(wanted));
    dialog_.item(wanted).focus();
  }

  void fillAlternatives() {
    const std::vector<std::string> words =
        error().kind == Misspelt ? proposedWords(state_.check.wrongText()) : error().alternatives;
    const Control list = dialog_.item(Alternatives);
    list.clear();
    for (const std::string& word : words) list.add(utf8OfLatin(word));
    list.enable(!words.empty());
    // The note stands in a disabled list, and canCorrect() asks whether the list is enabled, so it
    // can't be put in as a correction.
    if (words.empty() && !error().deletes) list.add(LoadStringRes(StringId::NoAlternativesFound));
    if (!words.empty()) list.select(0);
  }

  bool isEdited() const { return dialog_.item(SentenceText).text() != state_.shown; }
  bool canCorrect() const { return dialog_.item(Alternatives).isEnabled() || error().deletes || isEdited(); }
  void showCorrect() { dialog_.item(Correct).enable(canCorrect()); }

  void correct() {
    // A double click in the list comes here without the Correct button, so its state is checked
    // again.
    if (!canCorrect()) return;
    // An edit by the user goes before both the deletion and the chosen alternative.
    if (isEdited()) {
      // When the letters can't be taken, the fault stays on show and nothing is read on.
      if (!takeEditedSentence()) return;
    } else if (error().deletes) {
      state_.check.correct("");
    } else {
      const Control list = dialog_.item(Alternatives);
      state_.check.correct(latinOfUtf8(list.entry(std::max(0, list.selected()))));
    }
    goOn();
  }

  // What the user left as it was stays untouched, with the marks in it.
  bool takeEditedSentence() {
    // Equal letters are skipped from both ends and only the middle is replaced. From "the cat sat"
    // to "the cats sat", start is 7 and same is 4, so nothing is removed and "s" goes in at
    // places[7].
    const ShownSentence old(state_.check.sentence());
    std::optional<std::string> now = lettersToPutIn(dialog_, SentenceText);
    if (!now) return false;
    std::ranges::replace(*now, '\n', ' ');
    const auto [firstOld, firstNow] = std::ranges::mismatch(old.letters, *now);
    const std::size_t start = std::size_t(firstOld - old.letters.begin());
    std::size_t same = 0;
    // Keeps the two ends from overlapping: for "aa" changed to "aaa", start is 2 and nothing is
    // left to compare from the back. Otherwise the range to replace would have a negative length.
    const std::size_t most = std::min(old.letters.size(), now->size()) - start;
    while (same < most && old.letters.end()[-1 - std::ptrdiff_t(same)] == now->end()[-1 - std::ptrdiff_t(same)]) ++same;
    const int from = old.places[start], to = old.places[old.letters.size() - same];
    state_.check.replace(from, to - from, now->substr(start, now->size() - same - start));
    return true;
  }

  void ignoreRule() {
    // The reference leads to the lasting options, so the rule stays off for later checks too,
    // while state_.check is told separately for this one.
    ruleStates(formality()).rulesOff.emplace(error().kind, error().rule);
    storeProofOptions();
    state_.check.ignoreRule();
    goOn();
  }

  Dialog dialog_;
  Proofing& state_;
};

}  // namespace

void registerProofReader() {
  registerDialogs(
      {DialogId::ProofReader},
      {.opening =
           [](const Dialog& dialog) {
             ProofDialog(dialog).open();
             return false;  // the focus is in its place
           },
       .command = [](const Dialog& dialog, int id, int notification) { ProofDialog(dialog).command(id, notification); },
       .closed =
           [](const Dialog& dialog) {
             // A timer still waiting for the next portion would otherwise fire for a closed
             // dialog.
             ProofDialog(dialog).stopReading();
             uncoverText();
           }});
  registerDialogs({DialogId::ProofReaderExplanation}, {.opening = [](const Dialog& dialog) {
                    dialog.item(ExplanationText).setText(session().part<Explanation>().text);
                    return true;
                  }});
}

}  // namespace fv
