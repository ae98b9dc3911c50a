// The name of a file that is printed to.
#pragma once

#include <string>

namespace fv {

// It offers PDF, else PostScript for a print shop. Empty: none was chosen.
std::string ChoosePrintFileName(bool pdf);

}  // namespace fv
