// Numbers for files: always with a point, never with an exponent, no digit more than needed.
#pragma once

#include <string>

namespace fv {

void appendNumber(std::string& text, double value, int places = 3);

}  // namespace fv
