// Frame Setup: size, columns and inner room of the selected text frame.
#pragma once

namespace fv {

void registerFrameSetup();

}  // namespace fv
