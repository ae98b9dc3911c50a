#include "shared/session.h"

#include <cassert>
#include <utility>

namespace fv {

namespace {
Session* current = nullptr;
std::size_t partCount = 0;
}  // namespace

std::size_t PartStore::nextIndex() { return partCount++; }

void PartStore::dropParts() {
  while (!slots_.empty()) {
    const std::unique_ptr<AnySlot> last = std::move(slots_.back());
    slots_.pop_back();
  }
}

Session::Session() : previous_(current) { current = this; }

Session::~Session() {
  dropParts();
  current = previous_;
}

Session& session() {
  assert(current && "no session is running");
  return *current;
}

}  // namespace fv
