// The button that Enter presses while a field of its dialog has the focus.
#pragma once

#include "platform/desktop/dialogs/control.h"

namespace fv {

void makeDefault(const Control& button);  // in place of the one before

}  // namespace fv
