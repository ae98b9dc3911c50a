// The column of tools beside the page.
#pragma once

#include <cstdint>

namespace fv {

// What is asked of all bars.
std::intptr_t answerForToolBox(int message, std::intptr_t argument, void* pointer);

}  // namespace fv
