// The time, for timers, waits and stamps. Tests put a clock of their own in its place and turn it by hand.
#pragma once

#include <cstdint>

namespace fv {

class Clock {
 public:
  virtual ~Clock() = default;
  virtual std::int64_t milliseconds() const = 0;  // since some moment; never goes back
  virtual std::int64_t seconds() const = 0;       // since the start of 1970, in universal time
  // A clock without a life of its own is turned by those who wait for it. False: time must be waited for.
  virtual bool turnTo(std::int64_t /*milliseconds*/) { return false; }
};

Clock& systemClock();
Clock& clock();
// None is the system's. The one before, none for the system's.
Clock* exchangeClock(Clock* clock);

}  // namespace fv
