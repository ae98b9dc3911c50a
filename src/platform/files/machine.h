// What the machine has to give.
#pragma once

#include <cstdint>
#include <string>

namespace fv {

std::uint64_t availableMemory();  // bytes, without swapping; a very large number where the system doesn't tell
// From now on: blocks of many megabytes, as those of photographs. Otherwise each thread would keep its own for the next
// ones.
void returnLargeBlocksAtOnce();
// Another one after each start of the machine: no program of an earlier run goes on. Empty where the system doesn't
// tell.
std::string machineRun();

}  // namespace fv
