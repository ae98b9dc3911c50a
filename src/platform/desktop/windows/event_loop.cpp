/*
 * Runs the program's posted work, input, timers, painting and idle work on top of Qt's event
 * dispatcher. The public waiting functions repeat a step until their condition holds, and when a
 * step finds nothing they sleep, or turn the clock forward if it can be turned. The state lives in
 * one static Loop, whose Worker receives the timer and wake events. Within a loop of Qt's own,
 * such as a drag, the Worker's wake events keep the work going. Posts and timers made before
 * startEventLoop are kept and picked up there.
 */
#include "platform/desktop/windows/event_loop.h"

#include <QAbstractEventDispatcher>
#include <QCoreApplication>
#include <QThread>
#include <algorithm>
#include <utility>

#include "platform/desktop/windows/qt_canvas.h"
#include "platform/desktop/windows/qt_event_loop.h"
#include "platform/files/clock.h"

namespace fv {

namespace {

constexpr std::int64_t Never = -1;

struct Timer {
  TimerOwner owner;
  int id;
  int interval;
  std::int64_t due;
  std::function<void()> tick;
};

// Stands for the loop among the toolkit's objects. Work that runs inside one of its events may delete widgets later in
// the toolkit's way.
class Worker : public QObject {
 public:
  // Carries a function into Worker::event and its result back. It shares the type of plain wake
  // events and is told apart from them by its class.
  struct Work : QEvent {
    explicit Work(bool (*run)()) : QEvent(QEvent::User), run(run) {}
    bool (*run)();
    bool done = false;
  };
  bool event(QEvent* event) override;

  // Fires when the soonest entry in timers is due.
  QBasicTimer nextTimer;
  // Ends a sleep at its latest moment, even if nothing else happens.
  QBasicTimer waitLimit;
};

struct Loop {
  InputGate gate;
  std::deque<std::function<void()>> posted;
  std::vector<Timer> timers;
  std::function<bool()> idle;
  ScriptedUser* user = nullptr;
  std::unique_ptr<Worker> worker;
  bool wakePosted = false;
  int level = 0;  // of the toolkit's nested loops, below which this one runs
  bool quitting = false;
  int exitCode = 0;
};

Loop& loop() {
  static Loop loop;
  return loop;
}

std::int64_t nextDue() {
  std::int64_t due = Never;
  for (const Timer& timer : loop().timers)
    if (due == Never || timer.due < due) due = timer.due;
  return due;
}

// Never is -1 and would win a plain minimum, so it is sorted out first: Never and 50 give 50.
std::int64_t sooner(std::int64_t a, std::int64_t b) { return a == Never ? b : b == Never ? a : std::min(a, b); }

void armTimer() {
  if (!loop().worker) return;
  const std::int64_t due = nextDue();
  if (due == Never) return loop().worker->nextTimer.stop();
  // An overdue timer gives 0. One further off than a minute is cut to 60000, and the next sleep
  // arms it again for the rest.
  const std::int64_t left = std::clamp<std::int64_t>(due - clock().milliseconds(), 0, 60'000);
  loop().worker->nextTimer.start(int(left), Qt::PreciseTimer, loop().worker.get());
}

bool runPosted() {
  if (loop().posted.empty()) return false;
  // Taken off the queue before it runs, since the work may post more or clear the queue.
  const std::function<void()> work = std::move(loop().posted.front());
  loop().posted.pop_front();
  work();
  return true;
}

bool tick() {
  std::vector<Timer>& timers = loop().timers;
  const auto next = std::min_element(timers.begin(), timers.end(), [](auto& a, auto& b) { return a.due < b.due; });
  const std::int64_t now = clock().milliseconds();
  if (next == timers.end() || next->due > now) return false;
  next->due += next->interval;
  // Missed ticks are dropped. With an interval of 30 and due at 100, a tick at 110 is next due at
  // 130, but one at 200 is next due at 230 instead of catching up.
  if (next->due <= now) next->due = now + next->interval;
  // A copy, because the tick may start or stop timers and so move or erase its own entry.
  const std::function<void()> run = next->tick;
  // Armed before the tick runs, so that other timers still wake a loop started inside it.
  armTimer();
  run();
  return true;
}

bool handleNext() { return runPosted() || loop().gate.deliverNext(); }
// Does at most one of these per call, in this order; the later ones get their turn only when the
// earlier ones have nothing to do.
bool doQuietWork() { return tick() || paintNextCanvas(false) || (loop().idle && loop().idle()) || prepareNextCanvas(); }

bool Worker::event(QEvent* event) {
  if (event->type() == QEvent::Timer) {
    const int id = static_cast<QTimerEvent*>(event)->timerId();
    (id == waitLimit.timerId() ? waitLimit : nextTimer).stop();
    // A QBasicTimer repeats until stopped, so each one is stopped after firing once. The work
    // itself is left to the wake event or the step that follows.
    wakeEventLoop();
    return true;
  }
  if (event->type() != QEvent::User) return QObject::event(event);
  auto* work = dynamic_cast<Work*>(event);
  if (work) {
    work->done = work->run();
    return true;
  }
  // Cleared before the work, so that a wake asked for during it posts a new event.
  loop().wakePosted = false;
  // In a loop of the toolkit's own, as while something is dragged, nobody else does the work.
  if (!loop().gate.isLooking() && QThread::currentThread()->loopLevel() > loop().level)
    if (handleNext() || doQuietWork()) wakeEventLoop();
  return true;
}

bool runAsWork(bool (*work)()) {
  if (!loop().worker) return work();
  Worker::Work event(work);
  // Sent, not posted: it is handled before the call returns, so the event can live on the stack
  // and its result is ready.
  QCoreApplication::sendEvent(loop().worker.get(), &event);
  return event.done;
}

bool processToolkit(QEventLoop::ProcessEventsFlags flags) {
  QAbstractEventDispatcher* dispatcher = loop().worker ? QAbstractEventDispatcher::instance() : nullptr;
  return dispatcher && dispatcher->processEvents(flags);
}

// Quiet work waits until neither posted work, input nor toolkit events are left. True means that
// something was done and another step is worthwhile.
bool step() { return runAsWork(handleNext) || processToolkit(QEventLoop::AllEvents) || runAsWork(doQuietWork); }

void sleepUntil(std::int64_t latest, std::int64_t now) {
  if (!loop().worker) return;
  if (latest != Never)
    loop().worker->waitLimit.start(int(std::clamp<std::int64_t>(latest - now, 0, 60'000)), Qt::PreciseTimer,
                                   loop().worker.get());
  armTimer();
  // May return early for any event, so callers check their condition again.
  processToolkit(QEventLoop::AllEvents | QEventLoop::WaitForMoreEvents);
  loop().worker->waitLimit.stop();
}

// Nothing is left to do: waits for input, a timer or the given moment. False when nothing can come any more.
bool waitForMore(std::int64_t latest, bool ticking) {
  const std::int64_t now = clock().milliseconds();
  // A clock that can't be turned goes on by itself, so the thread really sleeps. Otherwise no time
  // is spent below: the scripted user acts or the clock jumps.
  if (!clock().turnTo(now)) {
    sleepUntil(latest, now);
    return true;
  }
  // With now 100, a timer due at 130 and a limit of 500, the clock is turned to 130. Without
  // ticking the timer is left out and it goes to 500.
  const std::int64_t next = ticking ? sooner(latest, nextDue()) : latest;
  if (loop().user && loop().user->act(next)) return true;
  return latest != Never && clock().turnTo(std::max(now, next));
}

// Notes how deep Qt's loops are nested on entry, so Worker::event can tell when a deeper one is
// running. The old level returns at the end, as these waits can be nested.
struct LevelScope {
  LevelScope() : before(std::exchange(loop().level, QThread::currentThread()->loopLevel())) {}
  ~LevelScope() { loop().level = before; }
  int before;
};

std::int64_t momentIn(int milliseconds) { return milliseconds < 0 ? Never : clock().milliseconds() + milliseconds; }
bool isOver(std::int64_t latest) { return latest != Never && clock().milliseconds() >= latest; }

}  // namespace

InputGate& inputGate() { return loop().gate; }

ScriptedUser* exchangeScriptedUser(ScriptedUser* user) { return std::exchange(loop().user, user); }

void startEventLoop() {
  loop().worker = std::make_unique<Worker>();
  QCoreApplication::instance()->installEventFilter(&loop().gate);
  // Wakes asked for earlier had no worker to go to.
  if (!loop().posted.empty()) wakeEventLoop();
  armTimer();
}

void resetEventLoop() {
  Loop& all = loop();
  all.gate.reset();
  all.idle = nullptr;
  all.posted.clear();
  all.timers.clear();
  all.quitting = false;
}

void endEventLoop() {
  resetEventLoop();
  loop().worker.reset();
}

void wakeEventLoop() {
  // At most one wake event is under way, however often this is called.
  if (!loop().worker || std::exchange(loop().wakePosted, true)) return;
  QCoreApplication::postEvent(loop().worker.get(), new QEvent(QEvent::User), Qt::LowEventPriority);
}

void runInOrder(std::function<void()> handler) {
  // While somebody looks through the waiting input, the handler is put off so that it doesn't run
  // in the middle of that.
  if (loop().gate.isLooking()) return post(std::move(handler));
  handler();
}

int runEventLoop() {
  handleEventsUntil([] { return loop().quitting; });
  // Cleared so that the loop can be run again; until then the outer waits end as well.
  loop().quitting = false;
  return loop().exitCode;
}

void quitEventLoop(int code) {
  loop().quitting = true;
  loop().exitCode = code;
  wakeEventLoop();
}

bool handleEventsUntil(const std::function<bool()>& done, int milliseconds) {
  const LevelScope scope;
  const std::int64_t latest = momentIn(milliseconds);
  while (!done()) {
    if (loop().quitting || isOver(latest)) return false;
    // The condition is asked again before waiting, since idle work may have fulfilled it and still
    // reported that nothing is left.
    if (!step() && !done() && !waitForMore(latest, true)) return false;
  }
  return true;
}

void handleWaitingEvents() {
  const LevelScope scope;
  while (step()) {
  }
}

bool waitForWorld(const std::function<bool()>& done, int milliseconds) {
  const LevelScope scope;
  const std::int64_t latest = systemClock().milliseconds() + milliseconds;
  while (!done()) {
    const std::int64_t now = systemClock().milliseconds();
    if (now >= latest) return false;
    // Goes by the system clock and looks at least every 20 ms when idle, as what is awaited may
    // send no event.
    if (!step() && !done()) sleepUntil(std::min(latest, now + 20), now);
  }
  return true;
}

void post(std::function<void()> work) {
  loop().posted.push_back(std::move(work));
  wakeEventLoop();
}

void setEventFilter(std::function<bool(const Event&, const EventTarget&)> filter) {
  loop().gate.filter = std::move(filter);
}

void setIdleWork(std::function<bool()> slice) {
  loop().idle = std::move(slice);
  wakeEventLoop();
}

bool hasPendingInput() {
  loop().gate.look();
  const auto& waiting = loop().gate.waiting;
  return std::any_of(waiting.begin(), waiting.end(), [](const InputGate::Waiting& input) {
    const QEvent::Type type = input.event->type();
    // Mouse moves and released keys don't count as input worth interrupting work for.
    return type != QEvent::MouseMove && type != QEvent::KeyRelease;
  });
}

std::optional<Event> waitForEvent(const Canvas& canvas, const std::function<bool(const Event&)>& wanted,
                                  int milliseconds) {
  const LevelScope scope;
  const LookScope looking(loop().gate);
  const std::int64_t latest = momentIn(milliseconds);
  while (canvas && !loop().quitting) {
    loop().gate.look();
    if (std::optional<Event> event = loop().gate.take(canvas, wanted)) return event;
    if (isOver(latest)) break;
    // Only painting is done here. Timers, posted work and other input wait, so no handler runs
    // while the caller waits for its event.
    if (!runAsWork([] { return paintNextCanvas(true); }) && !waitForMore(latest, false)) break;
  }
  return std::nullopt;
}

void takeTypedAhead(const Canvas& canvas, const std::function<bool(const Event&)>& take) {
  loop().gate.look();
  loop().gate.takeKeys(canvas, take);
}

MouseEvent lastMove(const Canvas& canvas, const MouseEvent& move) {
  const auto same = [&](const Event& event) {
    const auto* mouse = std::get_if<MouseEvent>(&event);
    // A move with other buttons held isn't merged, as it belongs to a different gesture. If
    // nothing matches, the given move is returned.
    return mouse && mouse->action == MouseAction::Move && mouse->held == move.held;
  };
  MouseEvent last = move;
  loop().gate.look();
  while (const std::optional<Event> next = loop().gate.takeFirst(canvas, same)) last = std::get<MouseEvent>(*next);
  return last;
}

void dropMouseEvents(const Canvas& canvas) {
  loop().gate.look();
  const auto isMouse = [](const Event& event) { return std::holds_alternative<MouseEvent>(event); };
  while (loop().gate.take(canvas, isMouse)) {
  }
}

bool isDown(Key key) { return loop().gate.keysDown.count(key) != 0; }
bool isDown(MouseButton button) { return (loop().gate.buttonsDown & std::uint8_t(button)) != 0; }
Modifiers modifiersNow() { return loop().gate.modifiers; }

void startTimer(TimerOwner owner, int id, int milliseconds, std::function<void()> tick) {
  stopTimer(owner, id);
  // An interval of 0 would be due again at once, and doQuietWork would never get past the timers
  // to painting.
  const int interval = std::max(1, milliseconds);
  loop().timers.push_back({owner, id, interval, clock().milliseconds() + interval, std::move(tick)});
  armTimer();
}

void stopTimer(TimerOwner owner, int id) {
  // The toolkit's timer may still fire for the erased entry; tick then finds nothing due.
  std::erase_if(loop().timers, [&](const Timer& timer) { return timer.owner == owner && timer.id == id; });
}

void stopTimers(TimerOwner owner) {
  std::erase_if(loop().timers, [&](const Timer& timer) { return timer.owner == owner; });
}

}  // namespace fv
