// Words that the user has added to the dictionary of a language: a text file beside the settings, one word a line.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace fv {

struct Publication;

std::vector<std::string> personalWords(std::uint32_t language);

// To the dictionary of the publication, too. False when it could not be kept; the user was told.
bool addPersonalWord(const Publication* publication, std::string_view word);

}  // namespace fv
