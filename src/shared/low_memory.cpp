#include "shared/low_memory.h"

#include <optional>

#include "platform/files/clock.h"
#include "platform/files/machine.h"
#include "shared/session.h"

namespace fv {

namespace {

struct MemoryState {
  std::optional<std::int64_t> asked;  // milliseconds
  bool low = false;
};

}  // namespace

bool CheckLowMemory() {
  constexpr std::int64_t AskAgain = 1000;
  constexpr std::uint64_t Little = 64 << 20;
  MemoryState& state = session().part<MemoryState>();
  const std::int64_t now = clock().milliseconds();
  if (!state.asked || now - *state.asked >= AskAgain) {
    state.asked = now;
    state.low = availableMemory() < Little;
  }
  return state.low;
}

}  // namespace fv
