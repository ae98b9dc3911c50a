// Publications to begin with: each a finished piece of work, in which a user changes words and pictures.
#pragma once

#include <string>

namespace fv::samples {

bool makeTemplates(const std::string& drawings, const std::string& folder);

}  // namespace fv::samples
