// The help pages: the guide with all that its pages have no room for, an index and a search that needs no server.
#pragma once

#include <string>

namespace fv::samples {

bool makeHelpPages(const std::string& from, const std::string& folder);

}  // namespace fv::samples
