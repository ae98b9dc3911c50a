// What a misspelt word may have been meant to be.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace fv {

// The likeliest first: what the user's own corrections name, then what differs by a slip of the fingers alone. In the
// language of the open publication; none without its dictionary.
std::vector<std::string> proposedWords(std::string_view wrong);

}  // namespace fv
