#include "platform/files/clock.h"

#include <chrono>
#include <utility>

namespace fv {

namespace {

class SystemClock : public Clock {
 public:
  std::int64_t milliseconds() const override {
    return std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::steady_clock::now().time_since_epoch())
        .count();
  }
  std::int64_t seconds() const override {
    return std::chrono::duration_cast<std::chrono::seconds>(std::chrono::system_clock::now().time_since_epoch())
        .count();
  }
};

Clock* inForce = nullptr;

}  // namespace

Clock& systemClock() {
  static SystemClock clock;
  return clock;
}

Clock& clock() { return inForce ? *inForce : systemClock(); }

Clock* exchangeClock(Clock* clock) { return std::exchange(inForce, clock); }

}  // namespace fv
