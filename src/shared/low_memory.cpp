#include "shared/low_memory.h"

#include <utility>

#include "shared/message_boxes.h"
#include "shared/session.h"
#include "shared/string_ids.h"

namespace fv {

namespace {

struct MemoryState {
  bool low = false;
  StringId message = StringId::InsufficientMemoryPerformOperation;
};

MemoryState& memory() { return session().part<MemoryState>(); }

}  // namespace

bool CheckLowMemory() { return memory().low; }

void setLowMemory(bool low) { memory().low = low; }

void ReportOutOfMemory() { ShowMessageId(memory().message, BoxOk | BoxStop); }

StringId SetMemoryFailureMessage(StringId text) { return std::exchange(memory().message, text); }

}  // namespace fv
