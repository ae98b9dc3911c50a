// The end that nobody is asked about: SIGTERM, SIGHUP, or a screen that is gone.
#pragma once

#include <functional>

namespace fv {

// Called once, between two events or in place of whatever waits for the screen; it must not touch any window. Behind it
// the process ends at once, without destructors.
void whenEndedSuddenly(std::function<void()> keepWork);

}  // namespace fv
