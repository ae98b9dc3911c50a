// The mouse on the story: placing the caret, selecting letters, words, lines and whole paragraphs, dragging what is
// selected to another place.
#pragma once

#include "storyeditor/editor.h"

namespace fv::storyeditor {

void handleMouse(Editor& editor, const MouseEvent& event);
void scrollOn(Editor& editor);    // while the pointer is held beyond the text
bool cancelDrag(Editor& editor);  // false: there was none
void showPointer(Editor& editor, Point point, bool copies);

}  // namespace fv::storyeditor
