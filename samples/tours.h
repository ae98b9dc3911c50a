// Guided tours: steps that are made in the real window, with a picture after each.
#pragma once

#include <string>

namespace fv::samples {

bool makeTours(const std::string& from, const std::string& folder);

}  // namespace fv::samples
