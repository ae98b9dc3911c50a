// Files that tests read, by their path below tests/.
#pragma once

#include <string>
#include <string_view>

namespace fv {

std::string testFile(std::string_view name);

}  // namespace fv
