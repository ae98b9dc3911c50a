// The clipart that comes along: drawings as metafiles, and a gallery of them.
#pragma once

#include <string>

namespace fv::samples {

// False, with a line on the error output, when a drawing cannot be read.
bool makeClipart(const std::string& drawings, const std::string& folder);

}  // namespace fv::samples
