// Work for idle moments, timers that outlive any window, and mouse events that nobody waits for any more.
#pragma once

#include <functional>

#include "platform/desktop/windows/events.h"

namespace fv {

// One action waits for an idle moment; a new one takes its place.
enum class DeferredNext { Done, AfterNextEvent, AtOnce };
void SetDeferredAction(std::function<DeferredNext()> action);
enum class DeferredState { Held, Ready, Removed };
bool SetDeferredActionState(DeferredState state);  // false: no action was there
bool runDeferredAction();                          // from the main loop; true: it wants another turn at once

// Starting a timer again begins its time anew.
void StartTimer(int id, int milliseconds, std::function<void()> tick);
void StopTimer(int id);

void FlushViewMouseMessages();

}  // namespace fv
