// Commands of keys, menus and bars.
#pragma once

#include "storyeditor/editor.h"

namespace fv::storyeditor {

bool runCommand(Editor& editor, EditorCommand command, bool set, bool extend);
bool handleKey(Editor& editor, const KeyEvent& event);
bool handleCharacter(Editor& editor, const CharacterEvent& event);
void showContextMenu(Editor& editor, Point screen);

}  // namespace fv::storyeditor
