// Where objects are in the way of text that flows around them: a picture of a column with one pixel for each half
// millimetre, and what is free of the band in which a line wants to stand.
#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "model/objects/object_lists.h"
#include "platform/graphics/image.h"

namespace fv {

class WrapMask {
 public:
  static constexpr int Cell = 30;  // twips a pixel

  WrapMask(Point corner, Image free) : corner_(corner), free_(std::move(free)) {}

  Rect area() const;                           // all else is free
  const Image& free() const { return free_; }  // white where text may stand

  Point DocToWrapMaskPoint(Point document) const;  // the pixel that holds it

 private:
  Point corner_;
  Image free_;
};

// None when the text has the column for itself.
std::optional<WrapMask> BuildWrapMask(ObjectList* list, const PageObject* text, const Rect& column);

// A part of a band, from its left side.
struct FreeRun {
  int left = 0;
  int right = 0;
  friend bool operator==(const FreeRun&, const FreeRun&) = default;
};
// The parts of the band that are free from top to bottom, from left to right.
std::vector<FreeRun> ComputeWrapLineCells(const WrapMask& mask, const Rect& band);

// Does an object that the text flows around reach into the rectangle?
bool BandTouchesWrapOutline(ObjectList* list, const PageObject* text, const Rect& band);

// After a change of which master page shows on which page.
void queueTextsAroundMasters(Publication& publication);
// Texts into whose page something reaches from the one beside it. Before pages come to stand otherwise, and afterwards.
void queueTextsAtFold(Publication& publication);

}  // namespace fv
