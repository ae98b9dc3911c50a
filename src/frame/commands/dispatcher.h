// The one road that every command takes, whoever sends it: menus, bars, keys, dialogs.
#pragma once

#include <cstdint>

namespace fv {

struct ProgramHub;

// Not 0 when what is being dragged refuses the command.
std::intptr_t dispatchCommand(int command);

// Behind DispatchMenuCommand; the commands of this folder are added.
void connectCommands(ProgramHub& hub);

}  // namespace fv
