// The Frame Wizard, for a frame that was just drawn: columns, margins, border, fill, and where its text comes from.
#pragma once

namespace fv {

void registerFrameWizard();

}  // namespace fv
