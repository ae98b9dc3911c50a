// The name of a file that is printed to.
#pragma once

#include <string>

namespace fv {

std::string ChoosePrintFileName();  // empty: none

}  // namespace fv
