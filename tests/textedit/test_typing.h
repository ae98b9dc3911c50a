// Plays keys into texts. A text is written and shown with "_" for the caret or "[" and "]" around the selection, "/"
// for the end of a paragraph and "\" for that of a line.
//
//   TestTyping test;
//   test.enter(test.free("aaaa bb_bb"));
//   test.press("x Left Shift+Right Backspace");
//   EXPECT_EQ(test.shownText(), "aaaa bb_bb");
#pragma once

#include <sstream>

#include "docfile/doors.h"
#include "docfile/file_hooks.h"
#include "docfile/undo/undo_steps.h"
#include "text/lines/column_heights.h"
#include "text/test_story.h"
#include "textedit/caret/caret_editing.h"
#include "textedit/caret/caret_moves.h"
#include "textedit/caret/text_highlight.h"
#include "textedit/caret/typing.h"
#include "textedit/objects/object_editing.h"

namespace fv {

struct TestTyping : TestStory {
  TestTyping() {
    connectTextEditing();
    flowHost().saveForUndo = [](ObjectList& list) { savePageForUndo(slotOfList(&list)); };
    FileHooks hooks;
    hooks.endEdit = EndObjectEdit;
    hooks.resumeEdit = [](PageObject& object) { EditTextObject(&object); };
    SetFileHooks(std::move(hooks));
    setUndoLimit(1000);
  }

  static std::string withoutMarks(std::string text) {
    std::erase_if(text, [](char c) { return c == '_' || c == '[' || c == ']'; });
    for (std::size_t at = 0; (at = text.find('/', at)) != std::string::npos;) text.replace(at, 1, ParagraphSign);
    for (std::size_t at = 0; (at = text.find('\\', at)) != std::string::npos;) text.replace(at, 1, "<61:5>");
    return text;
  }
  PageObject* free(std::string_view text, std::string_view leading = {}) {
    PageObject* object = story(withoutMarks(std::string(text)), leading);
    setStoryColumnWidth(object, ColumnWidth);
    MeasureFrameText(object);
    return object;
  }

  // The place behind that many letters, spaces and breaks.
  static std::int32_t wordBehind(const PageObject* text, int items) {
    const TextData& data = *text->as<TextData>();
    std::int32_t word = caretWord(data, 0);
    for (; items > 0; --items) word = caretWord(data, itemsAround(data, word).behind.end);
    return word;
  }
  void enter(PageObject* text, std::string_view marked) {
    if (const std::size_t caret = marked.find('_'); caret != std::string_view::npos) {
      EnterTextAtWord(text, wordBehind(text, int(caret)));
      return;
    }
    const int first = int(marked.find('[')), end = int(marked.find(']')) - 1;
    EnterTextAtWord(text, 0);
    selectText(wordBehind(text, first), wordBehind(text, end));
  }
  void edit(std::string_view marked) { enter(free(marked), marked); }

  // As TestStory shows it; texts that came back by an undo have their lines only when somebody looks.
  std::string placed(FramePageId frame) {
    for (PageObject* text : StoryFlow(frame).texts()) {
      if (!textLines(text).complete && !TestFrameFlag(text, FrameFlags::Overflow)) readPlacedLines(text);
    }
    return shown(frame);
  }

  // Letters, or the names of keys, with spaces between them.
  void press(const std::string& keys) {
    std::istringstream all(keys);
    for (std::string key; all >> key;) pressOne(key);
  }
  void pressOne(std::string key) {
    static const std::map<std::string, Key> Moves = {
        {"Left", Key::Left}, {"Right", Key::Right}, {"Up", Key::Up},         {"Down", Key::Down},
        {"Home", Key::Home}, {"End", Key::End},     {"PageUp", Key::PageUp}, {"PageDown", Key::PageDown}};
    const auto take = [&](std::string_view prefix) {
      if (!key.starts_with(prefix)) return false;
      key.erase(0, prefix.size());
      return true;
    };
    const bool shift = take("Shift+"), control = take("Control+");
    if (const auto move = Moves.find(key); move != Moves.end()) {
      NavigateKey(*caretMoveOf(move->second, control), shift ? MoveWith::Selection : MoveWith::Caret);
    } else if (key == "Enter") {
      shift ? InsertLineBreak() : insertParagraphEnd();
    } else if (key == "Backspace" || key == "Delete") {
      (control ? deleteWord : DeleteCharKey)(key == "Delete" ? DeleteKey::Delete : DeleteKey::Backspace);
    } else if (key == "Space") {
      TextEditInsertChar(' ');
    } else if (key == "Undo") {
      UndoLastStep();
    } else {
      for (char letter : key) TextEditInsertChar(std::uint8_t(letter));
    }
  }

  static std::string shownText() {
    const PageObject* text = editedText();
    if (!text) return "no text is edited";
    const TextData& data = *text->as<TextData>();
    const TextState& state = currentTextState();
    std::string shown;
    std::int32_t word = caretWord(data, 0);
    while (true) {
      if (hasTextCaret() && word == state.selectionStart) shown += '_';
      if (hasTextSelection() && word == state.selectionStart) shown += '[';
      if (hasTextSelection() && word == state.selectionEnd) shown += ']';
      const TextItem item = itemsAround(data, word).behind;
      if (item.kind == TextItem::TextEnd) return shown;
      shown += item.kind == TextItem::ParagraphEnd ? '/'
               : item.kind == TextItem::LineBreak  ? '\\'
               : item.kind == TextItem::Field      ? '#'
                                                   : char(textCharacter(data.words[item.first]));
      word = caretWord(data, item.end);
    }
  }
};

}  // namespace fv
