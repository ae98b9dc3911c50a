#include "shared/memory_reserve.h"

#include <atomic>
#include <cstdlib>
#include <new>

#include "shared/message_boxes.h"
#include "shared/string_ids.h"

namespace fv {

namespace {

// Of the whole process and all its threads: who needs it can't ask for a part of the session, which would take memory.
struct Reserve {
  std::atomic<void*> bytes = nullptr;
  std::atomic<bool> wasNeeded = false;
};
Reserve reserve;

void giveReserve() {
  void* const bytes = reserve.bytes.exchange(nullptr);
  if (!bytes) throw std::bad_alloc();
  std::free(bytes);
  reserve.wasNeeded = true;
}

}  // namespace

void keepMemoryReserve() {
  constexpr std::size_t Bytes = 16 << 20;  // more than a story takes that moves through all its pages
  if (!reserve.bytes) reserve.bytes = std::malloc(Bytes);
  std::set_new_handler(giveReserve);
}

void reportMemoryFailure() {
  if (!reserve.wasNeeded.exchange(false)) return;
  keepMemoryReserve();
  ShowMessageId(StringId::InsufficientMemoryPerformOperation, BoxOk | BoxStop);
}

}  // namespace fv
