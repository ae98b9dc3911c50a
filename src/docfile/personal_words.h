// Words that the user has added to the dictionary of a language: a text file beside the settings, one word a line.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace fv {

std::vector<std::string> personalWords(std::uint32_t language);
bool keepPersonalWord(std::uint32_t language, const std::string& word);  // false when it cannot be written

}  // namespace fv
