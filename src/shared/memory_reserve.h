// Room that is given back when memory runs out, so that the work comes to its end before the user hears of it.
#pragma once

namespace fv {

// When the program starts.
void keepMemoryReserve();
// After work that takes much memory: tells the user when the reserve was needed, and keeps a new one.
void reportMemoryFailure();

}  // namespace fv
