// Another value in a place for a while: the one before comes back at the end of the scope.
#pragma once

#include <type_traits>
#include <utility>

namespace fv {

template <class T>
class ValueScope {
 public:
  ValueScope(T& place, std::type_identity_t<T> value)
      : place_(place), before_(std::exchange(place, std::move(value))) {}
  ~ValueScope() { place_ = std::move(before_); }
  ValueScope(const ValueScope&) = delete;
  ValueScope& operator=(const ValueScope&) = delete;

 private:
  T& place_;
  T before_;
};

}  // namespace fv
