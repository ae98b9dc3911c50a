// Radio buttons by which the user says how much is checked or searched. Several dialogs have them, with the same
// numbers.
#pragma once

#include "platform/desktop/dialogs/dialog.h"
#include "writing/proofing/proof_options.h"

namespace fv {

// On the page: the story at hand or all of them.
void offerStories(const Dialog& dialog);
// In the story editor: a part of the open one, too. The usual part is chosen while no text is selected.
void offerParts(const Dialog& dialog, PassRange usual);

void chooseRange(const Dialog& dialog, const CheckRange& range);
CheckRange chosenRange(const Dialog& dialog);

}  // namespace fv
