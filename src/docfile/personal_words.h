// Words that the user has added to the dictionary of a language: a text file beside the settings, one word a line.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace fv {

std::vector<std::string> personalWords(std::uint32_t language);

// To the dictionary of the open publication, too. False when it could not be kept; the user was told.
bool addPersonalWord(std::string_view word);

}  // namespace fv
