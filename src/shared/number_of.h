// The number behind a name, for settings, records and ranges.
#pragma once

namespace fv {

template <class Id>
constexpr int numberOf(Id id) {
  return static_cast<int>(id);
}

}  // namespace fv
