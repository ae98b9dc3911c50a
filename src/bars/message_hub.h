// What the program asks of its bars.
#pragma once

#include <cstdint>

namespace fv {

std::intptr_t answerForBars(int message, std::intptr_t argument, void* pointer);
void connectBars();

}  // namespace fv
