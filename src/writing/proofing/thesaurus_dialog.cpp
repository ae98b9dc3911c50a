#include "writing/proofing/thesaurus_dialog.h"

#include <algorithm>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "docfile/proof_language.h"
#include "frame/commands/command_table.h"
#include "frame/dialog_kit/dialog_registry.h"
#include "frame/window/main_window.h"
#include "model/shown_page.h"
#include "platform/files/dictionary_letters.h"
#include "platform/files/thesaurus.h"
#include "platform/files/trimmed.h"
#include "shared/command_ids.h"
#include "shared/dialog_ids.h"
#include "shared/dialog_items.h"
#include "shared/index_marks.h"
#include "shared/letter_case.h"
#include "shared/message_boxes.h"
#include "shared/program_hub.h"
#include "shared/story_letters.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "storyeditor/story_editor.h"
#include "text/stories/story_cursor.h"
#include "text/stories/text_state.h"
#include "textedit/caret/caret_editing.h"
#include "textedit/caret/text_highlight.h"
#include "textedit/caret/typing.h"
#include "writing/lists/shown_letters.h"
#include "writing/proofing/typed_letters.h"
#include "writing/stories/story_window.h"

namespace fv {

namespace {

enum Item { LookUp = 3, Entries = 100, Senses = 101, Text = 110, Synonyms = 111, FullSense = 120 };

// All words are letters of stories.
struct Looking {
  std::unique_ptr<Thesaurus> thesaurus;
  WordPlace place;    // of the word on the page
  std::string word;   // in the text, which another one may replace; empty without one
  std::string entry;  // what was looked up last
  std::vector<Meaning> meanings;
};

// ---- The word in the text

// Selected without the signs around it, so that these stay.
std::string wordInEditor(StoryEditor& editor) {
  const std::string selected = editor.selectWord(), word = GetCheckedWordForm(selected);
  const std::size_t start = selected.find(word);
  if (word.empty() || start == std::string::npos) return {};  // an index mark within it would be lost
  editor.beginPass(PassRange::Selection);
  editor.nextChunk();
  editor.selectInChunk(int(start), int(word.size()));
  editor.closePass();
  editor.endPass();
  return word;
}

std::string wordOnPage(WordPlace& place) {
  const PageObject* text = editedText();
  if (!text) return {};
  place = wordAround(*text->as<TextData>(), currentTextState().selectionStart);
  return lettersIn(*text->as<TextData>(), place);
}

void replaceWord(const WordPlace& place, const std::string& by) {
  if (StoryEditor* editor = openEditor()) return editor->replaceSelection(by);
  if (!editedText()) return;
  const std::vector<std::string> marks = textsUnderCondition(editedText(), IndexCondition, place.first, place.end);
  endTypingStep();
  selectText(place.first, place.end);
  insertText(utf8OfLatin(by));
  for (const std::string& mark : marks) InsertCodedText(IndexCondition, utf8OfLatin(mark));
}

// ---- Synonyms

// "behänd(e)" and "fast (similar term)" are chosen without what stands in brackets.
std::string plainSynonym(std::string_view synonym) {
  std::string plain;
  int depth = 0;
  for (const char letter : synonym) {
    if (letter == '(') ++depth;
    if (depth == 0) plain += letter;
    if (letter == ')') --depth;
  }
  return trimmed(std::move(plain));
}

class ThesaurusDialog {
 public:
  explicit ThesaurusDialog(const Dialog& dialog) : dialog_(dialog), looking_(dialogState<Looking>(dialog)) {}

  void open() {
    looking_.thesaurus = thesaurusOf(openPublication());
    if (!looking_.thesaurus) {
      ShowMessageId(StringId::ThesaurusToolNotInstalled, BoxOk | BoxWarning);
      return dialog_.close(DialogCancel);
    }
    StoryEditor* editor = openEditor();
    looking_.word = editor ? wordInEditor(*editor) : wordOnPage(looking_.place);
    if (!looking_.word.empty()) {
      dialog_.item(DialogOk).setText(LoadStringRes(StringId::Replace));
      dialog_.post(LookUp);  // its message stands over the dialog
    }
    constexpr int MostLetters = 199;
    dialog_.item(Text).limitText(MostLetters);
    dialog_.item(Text).setText(utf8OfLatin(looking_.word));
    dialog_.item(Text).focus();
    showButtons();
  }

  void command(int id, int notification) {
    if (id == Text && notification == Changed) showButtons();
    if (id == Entries && notification == Chosen) showEntry();
    if (id == Senses && notification == Chosen) showSense();
    if (id == Synonyms && (notification == Chosen || notification == DoubleClicked)) chooseSynonym();
    if (id == Synonyms && notification == DoubleClicked) lookUp();
    if (notification != Clicked) return;
    if (id == LookUp) lookUp();
    if (id == DialogCancel) dialog_.close(DialogCancel);
    if (id == DialogOk) takeWord();
  }

 private:
  std::string text() const { return lettersForStory(dialog_.item(Text).text()); }

  void takeWord() {
    if (!looking_.word.empty()) {
      const std::optional<std::string> by = lettersToPutIn(dialog_, Text);
      if (!by) return;
      replaceWord(looking_.place, *by);
    }
    dialog_.close(DialogOk);
  }

  void showButtons() {
    const bool hasText = !plainSynonym(text()).empty();
    dialog_.item(DialogOk).enable(hasText);
    dialog_.item(LookUp).enable(hasText);
  }

  void lookUp() {
    const std::string word = plainSynonym(text());
    std::vector<Meaning> meanings = looking_.thesaurus->look(word);
    if (meanings.empty()) {
      ShowMessageId(StringId::WordNotFoundDatabase, BoxOk | BoxInformation, {}, dialog_.window());
      dialog_.item(Text).selectText();
      return dialog_.item(Text).focus();
    }
    looking_.entry = word;
    looking_.meanings = std::move(meanings);
    // The word once for each part of speech.
    const Control entries = dialog_.item(Entries);
    entries.clear();
    for (int i = 0; i < int(looking_.meanings.size()); ++i) {
      const std::string& part = looking_.meanings[std::size_t(i)].partOfSpeech;
      const std::string line = utf8OfLatin((part.empty() ? "" : '(' + part + ") ") + word);
      if (FindListText(entries, line) < 0) entries.add(line, i);
    }
    entries.select(0);
    showEntry();
  }

  void showEntry() {
    constexpr std::size_t Shown = 6;
    const Control entries = dialog_.item(Entries), senses = dialog_.item(Senses);
    if (entries.selected() < 0) return;
    const std::string& part = looking_.meanings[std::size_t(entries.data(entries.selected()))].partOfSpeech;
    senses.clear();
    for (int i = 0; i < int(looking_.meanings.size()); ++i) {
      const Meaning& meaning = looking_.meanings[std::size_t(i)];
      if (meaning.partOfSpeech != part) continue;
      std::string line;
      for (const std::string& synonym : std::span(meaning.synonyms).first(std::min(Shown, meaning.synonyms.size()))) {
        line += (line.empty() ? "" : ", ") + synonym;
      }
      senses.add(utf8OfLatin(line), i);
    }
    senses.select(0);
    showSense();
  }

  void showSense() {
    const Control senses = dialog_.item(Senses), synonyms = dialog_.item(Synonyms);
    if (senses.selected() < 0) return;
    dialog_.item(FullSense).setText(senses.entry(senses.selected()));
    synonyms.clear();
    for (const std::string& synonym : looking_.meanings[std::size_t(senses.data(senses.selected()))].synonyms) {
      if (loweredLetters(plainSynonym(synonym)) != loweredLetters(looking_.entry)) synonyms.add(utf8OfLatin(synonym));
    }
  }

  void chooseSynonym() {
    const Control synonyms = dialog_.item(Synonyms);
    if (synonyms.selected() < 0) return;
    const std::string synonym = plainSynonym(latinOfUtf8(synonyms.entry(synonyms.selected())));
    dialog_.item(Text).setText(utf8OfLatin(withCapitalsOf(looking_.word, synonym)));
  }

  Dialog dialog_;
  Looking& looking_;
};

}  // namespace

void registerThesaurus() {
  registerDialogs({DialogId::Thesaurus},
                  {.opening =
                       [](const Dialog& dialog) {
                         ThesaurusDialog(dialog).open();
                         return false;  // the focus is in its place
                       },
                   .command = [](const Dialog& dialog, int id,
                                 int notification) { ThesaurusDialog(dialog).command(id, notification); }});
  const auto run = [] {
    RunModalDialog(openEditor() ? editorWindow() : mainWindowParts().window, DialogId::Thesaurus);
  };
  addCommands({{CommandId::Thesaurus, run, {.needs = &SelectionFacts::text}}});
}

}  // namespace fv
