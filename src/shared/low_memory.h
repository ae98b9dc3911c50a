// Whoever keeps a cache asks before it grows.
#pragma once

namespace fv {

bool CheckLowMemory();

}  // namespace fv
