// Faces, sizes and styles of the selection or of what is typed next, and what the bars hear of them.
#pragma once

#include "storyeditor/editor.h"

namespace fv::storyeditor {

ShownLook lookOfSelection(const Editor& editor);
void tellLook(Editor& editor);  // to the program, when it is another one or a selection came or went

void applyLook(Editor& editor, const LookChange& change);
void toggleStyle(Editor& editor, int style);
// A block without text: its style and codes go to the blocks of the selection. A bare name changes no look.
void applyBlockStyle(Editor& editor, std::string_view block);

LookNumber typingLook(const Editor& editor);  // of a letter typed at the caret

}  // namespace fv::storyeditor
