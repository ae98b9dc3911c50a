/*
 * Checks the one word typed into a small dialog and lists what it may have been meant to be. The
 * message line serves as prompt and as result, so its first text is kept in the dialog's state and
 * comes back when the field is emptied.
 */
#include "writing/proofing/quick_spell.h"

#include "frame/dialog_kit/dialog_registry.h"
#include "model/shown_page.h"
#include "platform/desktop/dialogs/default_button.h"
#include "shared/dialog_ids.h"
#include "shared/story_letters.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "writing/proofing/grammar_rules.h"
#include "writing/proofing/proposed_words.h"
#include "writing/proofing/skipped_words.h"

namespace fv {

namespace {

enum Item { Message = -3, Word = 50, Spell = 51, Suggestions = 103 };

struct QuickSpell {
  std::string prompt;
};

bool open(const Dialog& dialog) {
  dialogState<QuickSpell>(dialog).prompt = dialog.item(Message).text();
  makeDefault(dialog.item(Spell));
  return true;
}

void spell(const Dialog& dialog) {
  const std::string word = lettersForStory(dialog.item(Word).text());
  const Control list = dialog.item(Suggestions);
  list.clear();
  // The word is checked as a sentence of its own. The types off are given for this call, whatever
  // the user has set for the proof reader.
  const std::vector<ProofError> errors = checkSentence(word, CheckLevel::Spelling, {.typesOff = {3, 4, 6, 7, 8}});
  // A word that the spelling options leave out is reported as correct, even with an error found.
  if (errors.empty() || isSkipped(word, spellingOptions())) {
    return dialog.item(Message).setText(formatText(StringId::WordCorrect, {dialog.item(Word).text()}));
  }
  dialog.item(Message).setText(errors.front().message);
  // Only the faulty part is looked up, which can be shorter than what was typed.
  const std::string wrong = word.substr(std::size_t(errors.front().start), std::size_t(errors.front().length));
  for (const std::string& each : proposedWords(wrong)) list.add(utf8OfLatin(each));
  // With no proposals, -1 leaves nothing selected.
  list.select(list.count() > 0 ? 0 : -1);
}

void command(const Dialog& dialog, int id, int notification) {
  if (id == Word && notification == Changed) {
    const bool isEmpty = dialog.item(Word).text().empty();
    dialog.item(Spell).enable(!isEmpty);
    if (isEmpty) dialog.item(Message).setText(dialogState<QuickSpell>(dialog).prompt);
  }
  if (notification != Clicked) return;
  if (id == Spell) spell(dialog);
  if (id == DialogOk || id == DialogCancel) dialog.close(id);
}

}  // namespace

void registerQuickSpell() { registerDialogs({DialogId::QuickSpell}, {.opening = open, .command = command}); }

}  // namespace fv
