// What the user keeps for a language lies in files beside the settings, whose names stand in "ProofOptions%d".
#pragma once

#include <cstdint>
#include <string>

namespace fv {

enum class LanguageFile { Words, Rules };  // those that were added, and those that are off
std::string fileOfLanguage(std::uint32_t language, LanguageFile file);

int storedFormality(std::uint32_t language);  // how strict the proof reader is
void storeFormality(std::uint32_t language, int level);

}  // namespace fv
