// What the bars and keys of the story editor's window do.
#pragma once

#include <optional>

namespace fv {

void connectStoryBars();
// A shortcut while it is open, whichever window has the focus; false: not one of its commands. None when it isn't.
std::optional<bool> runStoryCommand(int command);

}  // namespace fv
