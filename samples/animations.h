// Pictures that move, for Web pages: one for each category of the Animated GIF Wizard.
#pragma once

#include <string>

namespace fv::samples {

bool makeAnimations(const std::string&, const std::string& folder);

}  // namespace fv::samples
