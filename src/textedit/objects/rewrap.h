// Text flows anew around an object that was changed, moved or deleted.
#pragma once

#include <vector>

#include "model/objects/object_geometry.h"

namespace fv {

// How an object, or all that lies in a group, stands in the way of text. Taken before a change:
//
//   const WrapPlaces before(object);
//   ... object is changed ...
//   RewrapAroundObject(object, before);
class WrapPlaces {
 public:
  WrapPlaces() = default;
  explicit WrapPlaces(PageObject* object);

  struct Place {
    ObjectId object;
    Rect visible;  // of the object, unturned
    Rect outline;  // empty for an object that text runs across
  };
  const std::vector<Place>& places() const { return places_; }
  PageSlot page() const { return page_; }
  bool onAllPages() const { return onAllPages_; }  // of a master page

 private:
  std::vector<Place> places_;
  PageSlot page_;
  bool onAllPages_ = false;
};

// Outlines follow their objects; texts that flowed around the old places, or will around the new ones, are placed
// again. No object: it is gone. True when there were such texts.
bool RewrapAroundObject(PageObject* object, const WrapPlaces& before);
// The same for a text that was itself moved or changed.
bool RewrapStoryAroundObjects(PageObject* text);
// For a text that begins or ceases to flow around objects.
bool PlaceStoryAgain(PageObject* text);
// After an object got its wrap, within the step. A text on or beside it that would lose its last line is its caption
// and stays.
void keepCaptions(PageObject& object);

// While F3 is held, texts wait until it is let go, or until the selection ends.
void RunPendingRewrap();
bool isRewrapPending();

}  // namespace fv
