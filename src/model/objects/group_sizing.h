// What the members of a group become when it is made larger or smaller.
#pragma once

#include "model/objects/objects.h"

namespace fv {

// The group's rectangle before and now, as if it was not turned.
struct GroupSizing {
  Rect from;
  Rect to;
  int angle = 0;

  Point mapped(Point point) const;  // from the page to the page
};

// A turned member keeps its angle. What it can't follow then, as a square on its tip in a group that is made wider, it
// leaves, so that it stays within the group. A text gets wider or narrower; its letters keep their size.
void sizeMember(PageObject& member, const GroupSizing& sizing);

}  // namespace fv
