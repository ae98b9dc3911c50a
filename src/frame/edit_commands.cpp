#include "docfile/undo_steps.h"
#include "frame/command_families.h"
#include "frame/command_table.h"
#include "platform/clipboard.h"
#include "shared/strings.h"
#include "text/story_codes.h"
#include "textedit/caret_editing.h"
#include "textedit/marquee.h"
#include "textedit/object_editing.h"
#include "textedit/text_highlight.h"

namespace fv {

// ---- Text in the clipboard

std::string plainText(std::span<const StoryWord> words) {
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
  return utf8OfLatin(text);
}

bool copyStoryText(std::span<const StoryWord> words) {
  DataObject data;
  data.addText(plainText(words));
  setClipboard(std::move(data));
  return true;
}

// ---- Commands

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
      {SelectAll, selectAll},
      {UpdateStyle, opensDialog(DialogId::AutoApply)},
      {UpdateDefaults, opensSheet(DefaultsSheet)},
  });
}

}  // namespace fv
