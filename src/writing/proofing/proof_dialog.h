// What the proof reader finds, one sentence after the other.
#pragma once

namespace fv {

void registerProofReader();

}  // namespace fv
