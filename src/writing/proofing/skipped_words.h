// Misspelt words that the user does not want to hear of.
#pragma once

#include <string_view>

#include "writing/proofing/proof_options.h"

namespace fv {

bool isSkipped(std::string_view word, const SpellingOptions& options);

}  // namespace fv
