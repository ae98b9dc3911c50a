// Corrections of the word before a blank that was just typed.
#pragma once

#include "storyeditor/editor.h"

namespace fv::storyeditor {

void correctLastWord(Editor& editor);

// What is right for a word, with capitals as it has them. Empty: nothing is to be changed.
std::string correctedWord(std::string_view word, char before, const AutoCorrections& corrections);

}  // namespace fv::storyeditor
