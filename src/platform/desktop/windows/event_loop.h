// The one road of all events. Input waits in a list in front of the windows, where it can be looked at, taken out or
// waited for; posted work, timers and idle slices run between two events. All of it on the user-interface thread.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>

#include "platform/desktop/windows/canvas.h"
#include "platform/desktop/windows/events.h"

namespace fv {

// Who will get an event that passes the filter.
struct EventTarget {
  Canvas canvas;           // the canvas itself, or the one that the control stands on; none in a dialog
  int control = 0;         // number of the control, 0 for the canvas itself
  bool editsText = false;  // the control takes typed text
  bool modal = false;      // a dialog waits for its answer
};

// Runs until quitEventLoop; its exit code.
int runEventLoop();
void quitEventLoop(int code);

// Handles events until the question is answered with true, the time is over (negative: no limit) or the program ends.
// True when the question was. Modal dialogs, menus and waits for other programs stand on this.
bool handleEventsUntil(const std::function<bool()>& done, int milliseconds = -1);
// All that can be done now without waiting, idle slices too.
void handleWaitingEvents();

// Runs once from the loop, after the present handler has returned, in the order of the calls.
void post(std::function<void()> work);

// Each input event passes here before its window gets it; true uses it up.
void setEventFilter(std::function<bool(const Event&, const EventTarget&)> filter);

// Called while nothing else is to be done, again and again as long as it answers true.
void setIdleWork(std::function<bool()> slice);

// A key or mouse button waits; a moved pointer doesn't count. Long work that may be cut short asks.
bool hasPendingInput();

// The next event of this canvas that is wanted, taken out of the list; none when the time is over. Everything else
// keeps waiting, while windows are painted.
std::optional<Event> waitForEvent(const Canvas& canvas, const std::function<bool(const Event&)>& wanted,
                                  int milliseconds);

// Shows the keys and characters that wait for this canvas in order, and takes out those answered with true, up to the
// first one that isn't.
void takeTypedAhead(const Canvas& canvas, const std::function<bool(const Event&)>& take);

// Of several moves that wait with the same buttons only the last counts: it is taken out and given back.
MouseEvent lastMove(const Canvas& canvas, const MouseEvent& move);
void dropMouseEvents(const Canvas& canvas);

// As of the event that is being handled.
bool isDown(Key key);
bool isDown(MouseButton button);
Modifiers modifiersNow();

// A timer belongs to whoever started it and is known by its number. Starting it again begins its time anew. One that is
// late ticks once, not several times.
using TimerOwner = const void*;
void startTimer(TimerOwner owner, int id, int milliseconds, std::function<void()> tick);
void stopTimer(TimerOwner owner, int id);
void stopTimers(TimerOwner owner);

}  // namespace fv
