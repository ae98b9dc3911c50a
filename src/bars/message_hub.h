// Answers what the program asks of its bars.
#pragma once

namespace fv {

void connectBars();

}  // namespace fv
