// The caret moved by keys.
#pragma once

#include "storyeditor/editor.h"

namespace fv::storyeditor {

// False when the command is no motion. With `extend` the selection grows or shrinks with the caret.
bool moveCaretBy(Editor& editor, EditorCommand command, bool extend);

// The word at the caret, or the next one where it stands in blanks; with the blanks behind it when asked.
Range wordAtCaret(const Editor& editor, bool withBlanks);

}  // namespace fv::storyeditor
