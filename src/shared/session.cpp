#include "shared/session.h"

#include <cassert>

namespace fv {

namespace {
Session* current = nullptr;
std::size_t partCount = 0;
}  // namespace

std::size_t PartStore::nextIndex() { return partCount++; }

Session::Session() : previous_(current) { current = this; }

Session::~Session() { current = previous_; }

Session& session() {
  assert(current && "no session is running");
  return *current;
}

}  // namespace fv
