/*
 * Runs one search dialog in two settings: over the text of an open story editor, or from the page,
 * where it first only asks what to look for. In the second case findAndReplace() opens the editor
 * at the first story and shows the dialog again, which then searches at once. Search lives in the
 * session and carries the user's wishes from one dialog to the next, while Finding belongs to a
 * single dialog and holds its run through the chosen range.
 */
#include "writing/proofing/find_and_replace.h"

#include <string>

#include "frame/commands/command_table.h"
#include "frame/dialog_kit/dialog_registry.h"
#include "frame/window/main_window.h"
#include "shared/busy_cursor.h"
#include "shared/command_ids.h"
#include "shared/dialog_ids.h"
#include "shared/message_boxes.h"
#include "shared/program_hub.h"
#include "shared/story_letters.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "writing/proofing/dialog_place.h"
#include "writing/proofing/range_choice.h"
#include "writing/proofing/range_run.h"
#include "writing/proofing/story_walk.h"
#include "writing/proofing/typed_letters.h"
#include "writing/stories/story_editing.h"

namespace fv {

namespace {

enum Item { Text = 101, By = 102, FindNext = 200, Replace = 201, ReplaceAll = 202, WholeWord = 203, MatchCase = 204 };
enum Result { AtMatch = 3 };  // beside those of every dialog

// As the dialog was last left.
struct Search {
  struct Wanted {
    std::string text;  // UTF-8, as `by`
    FindFlags flags;
    friend bool operator==(const Wanted&, const Wanted&) = default;
  };
  Wanted wanted;
  std::string by;
  CheckRange range;
  bool fromPage = false;  // it was begun there and goes on in the editor
  // Set by end() and cleared by close(), so that findAndReplace() asks again after a failed
  // search, but not after the user has left.
  bool foundNothing = false;
};
Search& search() { return session().part<Search>(); }

struct Finding {
  RangeRun run;
  // From run.begin() until end(); close() picks its result by it.
  bool running = false;
  bool found = false;    // something since it began
  bool atMatch = false;  // which is selected
};

// Made anew for each event, so it keeps nothing itself: what must last until the next one goes
// into finding_, which refers to the dialog's own state.
class SearchDialog {
 public:
  explicit SearchDialog(const Dialog& dialog) : dialog_(dialog), finding_(dialogState<Finding>(dialog)) {}

  void open() {
    const Search& last = search();
    const bool inEditor = openEditor();
    inEditor && !last.fromPage ? offerParts(dialog_, PassRange::FromCaret) : offerStories(dialog_);
    if (last.fromPage) chooseRange(dialog_, last.range);
    if (inEditor && !last.fromPage && isAtMatch()) chooseRange(dialog_, {PassRange::FromCaret});
    dialog_.item(Text).setText(last.wanted.text);
    dialog_.item(By).setText(last.by);
    dialog_.item(WholeWord).check(last.wanted.flags.wholeWord);
    dialog_.item(MatchCase).check(last.wanted.flags.matchCase);
    dialog_.item(Text).selectText();
    dialog_.item(last.fromPage ? int(FindNext) : int(Text)).focus();
    showButtons();
    if (inEditor) placeBelowText(dialog_);
    // Last, because keep() within findNext() reads the text, the boxes and the range back from the
    // dialog. Without a match the dialog closes, and foundNothing, set by end(), brings the user
    // back to the one on the page.
    if (last.fromPage && !findNext()) dialog_.close(DialogCancel);
  }

  void command(int id, int notification) {
    // The selected match belongs to the former text, so both replace buttons go off until
    // something is found again.
    if (id == Text && notification == Changed) finding_.atMatch = false, showButtons();
    if (notification != Clicked) return;
    if (id == DialogCancel) return close();
    if (id == FindNext) find();
    if (id == Replace) replace();
    if (id == ReplaceAll) replaceAll();
  }

 private:
  // The selected text is what was looked for last, and not meant to be searched.
  static bool isAtMatch() {
    return openEditor()->hasSelection() && sameText(utf8OfLatin(openEditor()->selectWord()), search().wanted.text);
  }
  std::string text() const { return lettersForStory(dialog_.item(Text).text()); }

  void showButtons() {
    dialog_.item(FindNext).enable(!dialog_.item(Text).text().empty());
    dialog_.item(Replace).enable(finding_.atMatch);
    dialog_.item(ReplaceAll).enable(finding_.atMatch);
  }

  void keep() {
    Search& kept = search();
    kept.wanted = {dialog_.item(Text).text(),
                   {.wholeWord = dialog_.item(WholeWord).checked() == 1,
                    .matchCase = dialog_.item(MatchCase).checked() == 1}};
    kept.by = dialog_.item(By).text();
    kept.range = chosenRange(dialog_);
  }

  void find() {
    // On the page there is no text to search yet: DialogOk tells findAndReplace() to open the
    // editor, and the kept wishes go along.
    if (openEditor()) {
      findNext();
    } else {
      keep();
      dialog_.close(DialogOk);
    }
  }

  bool findNext() {
    // A copy, since keep() overwrites the values that are compared below.
    const Search before = search();
    keep();
    const bool isOther = search().wanted != before.wanted;
    if (isOther) finding_.found = false;
    const bool isWithinSelection = search().range.part == PassRange::Selection;  // in place of which a match is selected
    // A run begins with the first search, for another range and for another text. Within a
    // selection another text repeats the old run instead, because beginning afresh would take the
    // selected match for the range.
    if (!finding_.running || search().range != before.range || (isOther && !isWithinSelection)) {
      finding_.run.begin(search().range, PassUnit::Letters);
      finding_.running = true;
    } else if (isOther) {
      finding_.run.repeat();
    }
    // goOn() is asked only when the present part has no further match. If it has nothing left
    // either, end() empties finding_, and the result is false.
    do finding_.atMatch = openEditor()->findNext(text(), search().wanted.flags);
    while (!finding_.atMatch && finding_.run.goOn(dialog_));
    // Stays true once set, so running out after some matches is told as no more occurrences, not
    // as a text that was not found.
    finding_.found |= finding_.atMatch;
    showButtons();
    if (!finding_.atMatch) end();
    return finding_.atMatch;
  }

  void replace() {
    const std::optional<std::string> by = lettersToPutIn(dialog_, By);
    if (!by) return;
    // With the flags by which the match was found; findNext() takes over the boxes as they stand
    // now only afterwards.
    openEditor()->replaceMatch(text(), *by, search().wanted.flags);
    findNext();
  }

  void replaceAll() {
    const std::optional<std::string> by = lettersToPutIn(dialog_, By);
    if (!by) return;
    const CheckRange before = search().range;
    keep();
    if (search().range != before) {
      finding_.run.begin(search().range, PassUnit::Letters);
      openEditor()->replaceMatch(text(), *by, search().wanted.flags);  // which may stand before that range
    }
    finding_.run.repeat();  // also what Find Next has passed over
    do {
      // Its scope ends before goOn() is evaluated, so what that does with the dialog is not done
      // under the busy cursor.
      const BusyScope busy;
      openEditor()->replaceAll(text(), *by, search().wanted.flags);
    } while (finding_.run.goOn(dialog_));
    end();
  }

  void end() {
    openEditor()->endPass();
    // Copied before finding_ is emptied, as the message depends on it.
    const bool found = finding_.found;
    search().foundNothing = !found;
    finding_ = {};
    showButtons();
    // A search begun in open() can fail before the dialog is shown; the message then belongs to
    // the editor's window.
    ShowMessageId(found ? StringId::NoMoreOccurrencesSearch : StringId::SearchTextNotFound, BoxOk | BoxInformation, {},
                  dialog_.isVisible() ? dialog_.window() : editorWindow());
  }

  void close() {
    keep();
    search().foundNothing = false;
    if (finding_.running) {
      openEditor()->closePass();  // the match stays selected
      openEditor()->endPass();
    }
    // With a run still going, searchInEditor() lets the editor stay open. After end() none is
    // running, and the editor closes.
    dialog_.close(finding_.running ? int(AtMatch) : int(DialogCancel));
  }

  Dialog dialog_;
  Finding& finding_;
};

// The user stays in the editor where the dialog was closed at a match. When there was none, the text may be mistyped.
AfterWork searchInEditor() {
  search().fromPage = true;
  const int result = RunModalDialog(editorWindow(), DialogId::FindAndReplace);
  search().fromPage = false;
  return result == AtMatch ? AfterWork::StaysOpen : AfterWork::Closes;
}

void findAndReplace() {
  if (openEditor()) {
    RunModalDialog(editorWindow(), DialogId::FindAndReplace);
    return;
  }
  do {
    if (RunModalDialog(mainWindowParts().window, DialogId::FindAndReplace) != DialogOk) return;
    const ObjectId first = firstStory();
    if (!first) return;
    // Cleared before each visit to the editor, else an old failure could bring the dialog back.
    search().foundNothing = false;
    workInEditor(first, searchInEditor);
  } while (search().foundNothing);
}

}  // namespace

void registerFindAndReplace() {
  registerDialogs({DialogId::FindAndReplace},
                  {.opening =
                       [](const Dialog& dialog) {
                         SearchDialog(dialog).open();
                         return false;  // the focus is in its place
                       },
                   .command = [](const Dialog& dialog, int id,
                                 int notification) { SearchDialog(dialog).command(id, notification); },
                   .closed = [](const Dialog&) { uncoverText(); }});
  addCommands({{CommandId::FindAndReplace, findAndReplace}});
}

}  // namespace fv
