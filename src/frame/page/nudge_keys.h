// The arrows move and size what is selected, step by step.
#pragma once

#include "platform/desktop/windows/events.h"

namespace fv {

bool nudgeByKey(const KeyEvent& event);  // false: no arrow, or nothing is selected

}  // namespace fv
