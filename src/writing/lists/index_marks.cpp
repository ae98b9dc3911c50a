#include "writing/lists/index_marks.h"

#include <algorithm>

#include "docfile/doors.h"
#include "frame/dialog_kit/dialog_registry.h"
#include "shared/dialog_ids.h"
#include "shared/dialog_items.h"
#include "shared/index_marks.h"
#include "shared/story_letters.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "shared/word_letters.h"
#include "text/stories/smart_quotes.h"
#include "textedit/caret/caret_editing.h"
#include "textedit/caret/typing.h"
#include "writing/lists/shown_letters.h"

namespace fv {

enum Item { MainEntry = 100, SubEntry = 200 };

// ---- Those that are known: one behind the other, each with a closing zero; its pages stand behind a tab

std::vector<std::string> knownIndexEntries() {
  const std::vector<std::uint8_t> bytes = ReadIndexEntries();
  std::vector<std::string> entries;
  for (auto at = bytes.begin(); at != bytes.end();) {
    const auto end = std::find(at, bytes.end(), 0);
    const std::string entry(at, std::find(at, end, '\t'));
    if (!entry.empty()) entries.push_back(entry);
    at = end == bytes.end() ? end : end + 1;
  }
  return entries;
}

void StoreIndexEntries(std::span<const std::string> entries) {
  std::string all;
  for (const std::string& entry : entries) all += entry + '\0';
  WriteIndexEntries(asBytes(all));
}

// ---- The dialog

// What is selected in the text with the caret, else the word there.
static WordPlace placeToMark() {
  const PageObject* object = editedText();
  if (!object) return {};
  const TextState& state = currentTextState();
  return hasTextSelection() ? WordPlace{state.selectionStart, state.selectionEnd}
                            : wordAround(*object->as<TextData>(), state.selectionStart);
}

static std::string wordToMark() {
  return editedText() ? utf8OfLatin(withoutOuterGaps(lettersIn(*editedText()->as<TextData>(), placeToMark()))) : "";
}

static bool open(const Dialog& dialog) {
  dialog.item(MainEntry).setText(wordToMark());
  DlgSelectEditText(dialog, MainEntry);
  return false;
}

static bool mark(const Dialog& dialog) {
  const auto entryIn = [&dialog](int field) {
    return withoutOuterGaps(SmartQuoteString(lettersForStory(dialog.item(field).text())));
  };
  const IndexMark mark{entryIn(MainEntry), entryIn(SubEntry)};
  if (mark.main.empty()) return refuseField(dialog, MainEntry, StringId::MustEnterMainEntryIndex);
  // Behind the word, which stays whole; what is typed would take the place of a selection.
  if (const WordPlace place = placeToMark(); place.end > 0) setTextCaret({place.end});
  endTypingStep();
  const bool marked = InsertCodedText(IndexCondition, utf8OfLatin(mark.text()));
  endTypingStep();
  return marked;
}

void registerIndexMarks() {
  registerDialogs({DialogId::MarkIndexEntry}, {.opening = open, .command = [](Dialog dialog, int id, int notification) {
                                                 if (notification != Clicked) return;
                                                 if (id == DialogCancel || (id == DialogOk && mark(dialog)))
                                                   dialog.close(id);
                                               }});
}

}  // namespace fv
