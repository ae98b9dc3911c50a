// The wizards that ask what is to be checked, and how.
#pragma once

namespace fv {

void registerProofWizards();

// False: cancelled. What was chosen stands in checkRange() and the options of proof_options.h.
bool runSpellingWizard();
bool runProofWizard();

}  // namespace fv
