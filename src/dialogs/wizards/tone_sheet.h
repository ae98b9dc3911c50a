// A sheet of paper with the 24 variants of one step of tones, each with its value below, to see how a printer takes
// them.
#pragma once

#include <optional>
#include <string>

#include "dialogs/wizards/tone_variants.h"

namespace fv {

// Without a coarse step: all of these. False when nothing was printed.
bool printTones(const PhotoPart& photo, const std::string& title, std::optional<int> coarse);

}  // namespace fv
