// Shortcuts and the keys of a drag, which are looked at before an event reaches its window.
#pragma once

#include "platform/desktop/windows/event_loop.h"

namespace fv {

// True uses the event up.
bool FilterEvent(const Event& event, const EventTarget& target);

}  // namespace fv
