#include "shared/memory_reserve.h"

#include <cstdlib>
#include <new>
#include <utility>

#include "shared/message_boxes.h"
#include "shared/string_ids.h"

namespace fv {

namespace {

// Of the whole process: who needs it can't ask for a part of the session, which would take memory.
struct Reserve {
  void* bytes = nullptr;
  bool wasNeeded = false;
};
Reserve reserve;

void giveReserve() {
  if (!reserve.bytes) throw std::bad_alloc();
  std::free(std::exchange(reserve.bytes, nullptr));
  reserve.wasNeeded = true;
}

}  // namespace

void keepMemoryReserve() {
  constexpr std::size_t Bytes = 16 << 20;  // more than a story takes that moves through all its pages
  if (!reserve.bytes) reserve.bytes = std::malloc(Bytes);
  std::set_new_handler(giveReserve);
}

void reportMemoryFailure() {
  if (!std::exchange(reserve.wasNeeded, false)) return;
  keepMemoryReserve();
  ShowMessageId(StringId::InsufficientMemoryPerformOperation, BoxOk | BoxStop);
}

}  // namespace fv
