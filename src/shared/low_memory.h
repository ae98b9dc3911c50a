// What happens when memory runs out: caches go first, then the user hears of it.
#pragma once

namespace fv {

enum class StringId : int;

// Whoever keeps a cache asks before it grows. Only tests make memory low.
bool CheckLowMemory();
void setLowMemory(bool low);

void ReportOutOfMemory();
StringId SetMemoryFailureMessage(StringId text);  // for the work that begins now; the one before

}  // namespace fv
