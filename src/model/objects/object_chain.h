// A list that owns its objects, in drawing order: first drawn first. Walking may take the current object out.
#pragma once

#include <cstddef>
#include <iterator>

#include "model/objects/objects.h"

namespace fv {

struct ObjectList;
struct Publication;

class ObjectChain {
 public:
  template <class Object>
  class Iterator {
   public:
    using iterator_category = std::forward_iterator_tag;
    using value_type = Object;
    using difference_type = std::ptrdiff_t;
    using pointer = Object*;
    using reference = Object&;

    Iterator() = default;
    explicit Iterator(Object* object) : object_(object), next_(object ? object->next() : nullptr) {}
    Object& operator*() const { return *object_; }
    Object* operator->() const { return object_; }
    Iterator& operator++() { return *this = Iterator(next_); }
    Iterator operator++(int) {
      Iterator before = *this;
      ++*this;
      return before;
    }
    friend bool operator==(const Iterator& a, const Iterator& b) { return a.object_ == b.object_; }

   private:
    Object* object_ = nullptr;
    Object* next_ = nullptr;
  };

  ObjectChain() = default;
  explicit ObjectChain(ObjectList* page) : page_(page) {}
  explicit ObjectChain(Publication* publication) : publication_(publication) {}
  ObjectChain(ObjectChain&& other) noexcept { splice(other); }
  ObjectChain& operator=(ObjectChain&& other) noexcept;
  ~ObjectChain() { clear(); }

  PageObject* first() const { return first_; }
  PageObject* last() const { return last_; }
  int size() const { return size_; }
  bool empty() const { return !first_; }
  // None for objects that are kept elsewhere.
  ObjectList* page() const { return page_; }
  Publication* publication() const;
  bool holds(const PageObject* object) const { return object && object->chain() == this; }

  Iterator<PageObject> begin() { return Iterator<PageObject>(first_); }
  Iterator<PageObject> end() { return {}; }
  Iterator<const PageObject> begin() const { return Iterator<const PageObject>(first_); }
  Iterator<const PageObject> end() const { return {}; }

  PageObject* find(ObjectId id) const;

  PageObject* append(OwnedObject object) { return insertBefore(nullptr, std::move(object)); }
  PageObject* prepend(OwnedObject object) { return insertBefore(first_, std::move(object)); }
  PageObject* insertBefore(PageObject* place, OwnedObject object);  // no place: at the end
  OwnedObject take(PageObject& object);
  void splice(ObjectChain& from);  // all of its objects, at the end
  void clear();                    // gives the memory back; uses of pictures and the like are not counted down

 private:
  ObjectList* page_ = nullptr;
  Publication* publication_ = nullptr;  // of a list that belongs to no page
  PageObject* first_ = nullptr;
  PageObject* last_ = nullptr;
  int size_ = 0;
  mutable PageObject* found_ = nullptr;  // the last one: the members of a group ask for it one after the other
};

}  // namespace fv
