// Settings that hold several items, parted by commas.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace fv {

std::vector<std::string> settingItems(std::string_view text);  // without the blanks in front of them; at least one

}  // namespace fv
