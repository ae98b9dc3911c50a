// Capitals and small letters of words, in the letters of stories.
#pragma once

#include <string>
#include <string_view>

namespace fv {

enum class Capitals { All, None, First, Mixed };
Capitals capitalsOf(std::string_view word);

std::string withCapital(std::string text);  // its first letter
// With capitals as the word has them. Those that the text has of its own stay.
std::string withCapitalsOf(std::string_view word, std::string text);

}  // namespace fv
