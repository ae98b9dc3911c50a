// Check Spelling and Proof Reader: questions first, then the check in the story editor.
#pragma once

namespace fv {

void registerChecks();

}  // namespace fv
