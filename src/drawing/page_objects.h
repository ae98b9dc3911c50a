// Which objects are drawn, and in which order: those of the master page, then those of the page from the lowest up.
#pragma once

#include <functional>

#include "drawing/object_drawers.h"
#include "model/object_lists.h"
#include "platform/region.h"

namespace fv {

// Draws what the spread shows in the region, to which the surface is clipped. Before each object it asks whether to
// stop; what it did not draw comes back, to be painted later from the paper up.
Region DrawPageLists(const DrawContext& context, const Region& region, const std::function<bool()>& stop = {});

// Asks for input and the clock. Unfinished paints in a row get more and more time, so that every page is finished.
class PaintPause {
 public:
  PaintPause();
  bool operator()();

 private:
  std::int64_t end_ = 0;
};

// Device pixels that an object covers, its line and wrap outline too.
Rect GetObjectScreenRect(const DrawContext& context, const PageObject& object);

// One object with what belongs to it: attribute box, wrap outline, hot spot.
void DrawPageObject(const DrawContext& context, PageObject& object);
// The selected object as it is being edited: its working copy, its members.
void DrawCurrentObject(const DrawContext& context);

// For every other object of the page that the object owns.
void FlagOwnedObjectsDirty(const PageObject* object);
void MarkOwnedObjectsLive(const PageObject* object);

}  // namespace fv
