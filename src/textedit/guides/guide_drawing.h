// Which guides show, can be taken and attract; and how they look over the pages.
#pragma once

#include "drawing/object_drawers.h"
#include "textedit/guides/guide_layouts.h"

namespace fv {

struct GuideSwitches {
  bool shown = false;
  bool locked = false;
  bool snaps = false;

  bool movable() const { return shown && !locked; }
};
// By class (margins, ColumnGuidesSwitch, RulerGuidesSwitch, GridSwitch); frames have switches of their own.
GuideSwitches GetGuideSwitches(GuideKind kind, const GuideOwner& owner = {});

// One guide at the place where it stands or to which it is dragged.
struct GuideLine {
  GuideKind kind = GuideKind::None;
  int index = -1;
  GuideOwner owner;
  int place = 0;        // x or y; of a gutter its first line
  int gutterWidth = 0;  // to its second line
};
// Device pixels: thin rectangles, across the whole view for ruler guides.
std::vector<Rect> guideLineRects(const ViewMapping& mapping, const GuideLine& guide, const Rect& view);

// Device pixels: the plus at a frame whose text has no room; empty without left-over text.
Rect leftOverMark(const ViewMapping& mapping, const GuideOwner& frame);

// The guide that is being dragged shows as a mark, not on the page.
void leaveOutGuide(const std::optional<GuideLine>& guide);

void DrawAllGuides(const DrawContext& context, PageNumber page);
void InvalidateGuide(const GuideLine& guide);
// Of the frame that an object shows or runs through: it gives way to the marks of a selection.
void InvalidateFrameEdge(const PageObject* object);

}  // namespace fv
