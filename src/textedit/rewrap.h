// Text flows anew around an object that was changed, moved or deleted.
#pragma once

#include <vector>

#include "model/objects.h"

namespace fv {

// The places around which text flows; taken before a change and again after it.
class WrapPlaces {
 public:
  WrapPlaces() = default;
  explicit WrapPlaces(const PageObject* object);  // with the members of a group
  void add(const PageObject* object);

  bool empty() const { return places_.empty(); }
  const std::vector<Rect>& rects() const { return places_; }

 private:
  std::vector<Rect> places_;
};

// Queues or places the texts that flowed around the old place or will around the new one. True when there are some.
bool RewrapAroundObject(const PageObject* object, const WrapPlaces& before, const WrapPlaces& after);
// A text that was moved or changed itself.
bool RewrapStoryAroundObjects(PageObject* text);

// While F3 is held, texts wait until the view is painted next.
void RunPendingRewrap();

}  // namespace fv
