// All that the program remembers while it runs: one plain struct a subject, declared in the lowest folder that reads
// it. A struct is made at its first use, so this header names none of them.
#pragma once

#include <cstddef>
#include <memory>
#include <utility>
#include <vector>

namespace fv {

// Parts of a session, or what later folders add to a record of an earlier one, reached by their type.
class PartStore {
 public:
  // The arguments make it when it is used first.
  template <class T, class... Arguments>
  T& part(Arguments&&... arguments) {
    const std::size_t index = indexOf<T>();
    if (index >= slots_.size()) slots_.resize(index + 1);
    if (!slots_[index]) slots_[index] = std::make_unique<Slot<T>>(std::forward<Arguments>(arguments)...);
    return static_cast<Slot<T>&>(*slots_[index]).value;
  }

  // None when it was never used.
  template <class T>
  T* partIfPresent() const {
    const std::size_t index = indexOf<T>();
    return index < slots_.size() && slots_[index] ? &static_cast<Slot<T>&>(*slots_[index]).value : nullptr;
  }
  template <class T>
  void dropPart() {
    const std::size_t index = indexOf<T>();
    if (index < slots_.size()) slots_[index].reset();
  }

 protected:
  void dropParts();  // one after the other; until its turn comes each can be asked

 private:
  struct AnySlot {
    virtual ~AnySlot() = default;
  };
  template <class T>
  struct Slot : AnySlot {
    template <class... Arguments>
    explicit Slot(Arguments&&... arguments) : value{std::forward<Arguments>(arguments)...} {}
    T value;
  };

  static std::size_t nextIndex();
  template <class T>
  static std::size_t indexOf() {
    static const std::size_t index = nextIndex();
    return index;
  }

  std::vector<std::unique_ptr<AnySlot>> slots_;
};

// The session made last is the current one until it is destroyed; a test makes one of its own.
class Session : public PartStore {
 public:
  Session();
  ~Session();
  Session(const Session&) = delete;
  Session& operator=(const Session&) = delete;

 private:
  Session* previous_;
};

Session& session();

}  // namespace fv
