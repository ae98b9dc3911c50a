// The time, for timers, waits and stamps. Tests put a clock of their own in its place and turn it by hand.
#pragma once

#include <cstdint>

namespace fv {

class Clock {
 public:
  virtual ~Clock() = default;
  virtual std::int64_t milliseconds() const = 0;  // since some moment; never goes back
  virtual std::int64_t seconds() const = 0;       // since the start of 1970, in universal time
};

const Clock& systemClock();
const Clock& clock();

}  // namespace fv
