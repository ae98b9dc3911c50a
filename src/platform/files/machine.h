// What the machine has to give.
#pragma once

#include <cstdint>
#include <string>

namespace fv {

std::uint64_t availableMemory();  // bytes, without swapping; a very large number where the system doesn't tell
// From now on the memory of a photograph goes back to the system once it is free. Otherwise each thread would keep its
// own for a next one.
void returnLargeBlocksAtOnce();
// Another one after each start of the machine: no program of an earlier run goes on. Empty where the system doesn't
// tell.
std::string machineRun();

}  // namespace fv
