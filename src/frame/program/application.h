// The program from its start to its end.
#pragma once

#include <string>
#include <vector>

#include "frame/program/command_line.h"

namespace fv {

// Until the user leaves; the exit code.
int RunProgram(std::vector<std::string> arguments);

// Everything up to the main window with a publication in it. False: there is no window to work in.
bool InitApplication(const StartOptions& options);
// The named file, unsaved work of a crash, or a new publication.
void OpenStartupPublication(const std::string& file);
void ShutDownApplication();

// What the close button and the Exit command do. False when the program goes on.
bool CloseMainWindow();

}  // namespace fv
