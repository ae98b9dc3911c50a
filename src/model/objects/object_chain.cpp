#include "model/objects/object_chain.h"

#include <cassert>
#include <utility>

#include "model/objects/object_lists.h"

namespace fv {

ObjectChain& ObjectChain::operator=(ObjectChain&& other) noexcept {
  if (this != &other) {
    clear();
    splice(other);
  }
  return *this;
}

Publication* ObjectChain::publication() const { return page_ ? page_->publication : publication_; }

PageObject* ObjectChain::find(ObjectId id) const {
  if (!id) return nullptr;
  PageObject* const start = found_ ? found_ : first_;
  for (PageObject* object = start; object; object = object->next_) {
    if (object->id == id) return found_ = object;
  }
  for (PageObject* object = first_; object != start; object = object->next_) {
    if (object->id == id) return found_ = object;
  }
  return nullptr;
}

PageObject* ObjectChain::insertBefore(PageObject* place, OwnedObject object) {
  assert(object && !object->chain_ && (!place || place->chain_ == this));
  PageObject* added = object.release();
  added->chain_ = this;
  added->next_ = place;
  added->previous_ = place ? place->previous_ : last_;
  (added->previous_ ? added->previous_->next_ : first_) = added;
  (place ? place->previous_ : last_) = added;
  ++size_;
  return added;
}

OwnedObject ObjectChain::take(PageObject& object) {
  assert(object.chain_ == this);
  (object.previous_ ? object.previous_->next_ : first_) = object.next_;
  (object.next_ ? object.next_->previous_ : last_) = object.previous_;
  object.next_ = object.previous_ = nullptr;
  if (found_ == &object) found_ = nullptr;
  object.chain_ = nullptr;
  --size_;
  return OwnedObject(&object);
}

void ObjectChain::splice(ObjectChain& from) {
  if (from.empty() || &from == this) return;
  for (PageObject* object = from.first_; object; object = object->next_) object->chain_ = this;
  from.first_->previous_ = last_;
  (last_ ? last_->next_ : first_) = from.first_;
  last_ = std::exchange(from.last_, nullptr);
  from.first_ = from.found_ = nullptr;
  size_ += std::exchange(from.size_, 0);
}

void ObjectChain::clear() {
  while (first_) take(*first_);
}

}  // namespace fv
