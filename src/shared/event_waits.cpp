#include "shared/event_waits.h"

#include <utility>

#include "platform/desktop/windows/event_loop.h"
#include "shared/program_state.h"
#include "shared/session.h"

namespace fv {

namespace {

struct DeferredWork {
  std::function<DeferredNext()> action;
  bool held = false;
  int registrations = 0;
};

DeferredWork& deferredWork() { return session().part<DeferredWork>(); }

struct ProgramTimers {
  ~ProgramTimers() { stopTimers(this); }
};

TimerOwner timerOwner() { return &session().part<ProgramTimers>(); }

}  // namespace

void SetDeferredAction(std::function<DeferredNext()> action) {
  DeferredWork& work = deferredWork();
  work = {std::move(action), false, work.registrations + 1};
}

bool SetDeferredActionState(DeferredState state) {
  DeferredWork& work = deferredWork();
  if (!work.action) return false;
  work.held = state == DeferredState::Held;
  if (state == DeferredState::Removed) work.action = nullptr;
  return true;
}

bool runDeferredAction() {
  DeferredWork& work = deferredWork();
  if (!work.action || work.held) return false;
  const int registration = work.registrations;
  const auto action = work.action;  // it may remove itself or register another
  const DeferredNext next = action();
  if (registration != work.registrations) return true;
  if (next == DeferredNext::Done) work.action = nullptr;
  return next == DeferredNext::AtOnce && work.action && !work.held;
}

void StartTimer(int id, int milliseconds, std::function<void()> tick) {
  startTimer(timerOwner(), id, milliseconds, std::move(tick));
}

void StopTimer(int id) { stopTimer(timerOwner(), id); }

void FlushViewMouseMessages() { dropMouseEvents(programState().pageView); }

}  // namespace fv
