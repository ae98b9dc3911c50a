// Every call from a folder to a later one.
#pragma once

namespace fv {

// Once, before the program starts.
void ConnectProgram();

}  // namespace fv
