// A slot for a procedure of a later folder. An empty slot does nothing and gives 0, so the earlier folder runs alone.
#pragma once

#include <cassert>
#include <functional>
#include <utility>

namespace fv {

template <class Signature>
class Hook;

template <class Result, class... Arguments>
class Hook<Result(Arguments...)> {
 public:
  Hook() = default;
  template <class Procedure>
  requires std::is_invocable_r_v<Result, Procedure&, Arguments...> Hook(Procedure procedure)
      : procedure_(std::move(procedure)) {}
  Hook(const Hook&) = default;
  Hook(Hook&&) = default;

  // Filled once: whoever fills it again would silence the first without a word.
  Hook& operator=(Hook other) {
    assert(!(procedure_ && other.procedure_) && "the slot has its procedure already");
    procedure_ = std::move(other.procedure_);
    return *this;
  }
  // For those who listen in for a while, and put back what they found.
  Hook replace(Hook other) {
    std::swap(procedure_, other.procedure_);
    return other;
  }

  explicit operator bool() const { return bool(procedure_); }
  Result operator()(Arguments... arguments) const {
    if (procedure_) return procedure_(std::forward<Arguments>(arguments)...);
    return Result();
  }

 private:
  std::function<Result(Arguments...)> procedure_;
};

}  // namespace fv
