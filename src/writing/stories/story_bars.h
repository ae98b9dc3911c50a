// What the bars and keys of the story editor's window do.
#pragma once

namespace fv {

void connectStoryBars();
// A shortcut in that window; false: not one of its commands.
bool runStoryCommand(int command);

}  // namespace fv
