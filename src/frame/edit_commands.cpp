#include "docfile/undo_steps.h"
#include "frame/command_families.h"
#include "frame/command_table.h"
#include "frame/frame_hooks.h"
#include "frame/selection_menus.h"
#include "frame/status_line.h"
#include "platform/clipboard.h"
#include "shared/strings.h"
#include "text/story_codes.h"
#include "textedit/caret_editing.h"
#include "textedit/marquee.h"
#include "textedit/object_editing.h"
#include "textedit/text_deletion.h"
#include "textedit/text_highlight.h"
#include "textedit/typing.h"

namespace fv {

// ---- Text in the clipboard

bool copyStoryText(std::span<const StoryWord> words) {
  std::string text;
  for (std::size_t i = 0; i < words.size(); i += itemLength(words[i])) {
    const StoryWord word = words[i];
    if (isLetterWord(word) || isSpaceWord(word)) {
      text += char(textCharacter(word));
    } else if (isCodeWord(word) && StoryCode(codeNumber(word)) == StoryCode::Break && i + 1 < words.size() &&
               BreakKind(words[i + 1]) == BreakKind::ParagraphEnd) {
      text += '\n';
    }
  }
  DataObject data;
  data.addText(utf8OfLatin(text));
  setClipboard(std::move(data));
  return true;
}

// Objects have formats of their own, for which nobody has a hand yet.
static void copy(int command) {
  if (hasTextSelection()) {
    ClipSelectionText();
  } else {
    sayNotAvailable(command);
  }
}

static void cut(int command) {
  if (hasTextSelection()) {
    cutTextSelection();
  } else {
    sayNotAvailable(command);
  }
}

static void paste(int command) {
  if (editedText() && clipboardHas(formats::Text)) {
    insertText(clipboardData().text());
  } else {
    sayNotAvailable(command);
  }
}

// ---- Everything else

static void selectAll() {
  if (editedText()) {
    selectAllText();
  } else {
    SelectAllObjects();
  }
}

void addEditCommands() {
  using enum CommandId;
  static constexpr int DefaultsSheet = 2852;
  addCommands({
      {Undo, [] { UndoLastStep(); }},
      {Cut, cut},
      {Copy, copy},
      {Paste, paste},
      {SelectAll, selectAll},
      {UpdateStyle, opensDialog(DialogId::AutoApply)},
      {UpdateDefaults, opensSheet(DefaultsSheet)},
  });
}

}  // namespace fv
