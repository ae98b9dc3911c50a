// Every call that runs up: from a folder to one that lies below it in the house.
#pragma once

namespace fv {

// Once, before the program starts.
void ConnectProgram();

}  // namespace fv
