#include "textedit/layout/text_frame_layout.h"

#include <algorithm>

#include "docfile/undo/undo_steps.h"
#include "drawing/view/view_area.h"
#include "model/doors.h"
#include "model/objects/groups.h"
#include "model/objects/object_geometry.h"
#include "model/publication.h"
#include "shared/string_ids.h"
#include "text/doors.h"
#include "text/flow/reflow_queue.h"
#include "textedit/edit_step.h"
#include "textedit/layout/frame_box_layout.h"

namespace fv {

static constexpr int UsualGap = 283;

TextFrameLayout layoutOfFrame(const FramePage& frame) {
  const LayoutBlocks& layout = *frame.layout;
  const Rect& box = frame.box();
  const int columns = countColumns(layout);
  const ColumnEntry& first = layout.columns[0];
  const auto differs = [&](const ColumnEntry& column) {
    return column.top != first.top || column.bottom != first.bottom;
  };
  return {.width = box.width(),
          .height = box.height(),
          .room = {layout.leftColumnEdge - box.left, first.top - box.top, box.right - layout.rightColumnEdge,
                   box.bottom - first.bottom},
          .columns = columns,
          .gap = columns > 1 ? layout.gutters[0].secondLine - layout.gutters[0].firstLine : UsualGap,
          .ownBlinds = std::any_of(layout.columns.begin(), layout.columns.begin() + columns, differs)};
}

static void setLayout(FramePageId id, const LayoutBlocks& layout) {
  framePage(id)->layout = SharedValue<LayoutBlocks>(layout);
  if (shownPage().layoutFrame == id && currentLayout()) currentLayout()->blocks() = layout;
  QueuePageReflow(id);
}

void layOutFrame(FramePageId id, const TextFrameLayout& wanted) {
  FramePage* frame = framePage(id);
  if (!frame) return;
  EditStep step(StringId::UndoFrameChanges);
  step.touch(*PageBoxItem(id));
  const Rect now = frame->box(), box{now.left, now.top, now.left + wanted.width, now.top + wanted.height};
  if (box != now) {
    ApplyPageBoxChange(id, box);
    fitGroupsAround(*PageBoxItem(id));  // its text may be written there
  }
  const LayoutBlocks before = *frame->layout;
  LayoutBlocks layout = frameLayout(box, wanted.room, wanted.columns, wanted.gap);
  for (int i = 0; wanted.ownBlinds && i < std::min(wanted.columns, countColumns(before)); ++i) {
    layout.columns[i].top = before.columns[i].top;
    layout.columns[i].bottom = before.columns[i].bottom;
  }
  setLayout(id, layout);
  step.finish();
  RefreshPageView(ViewRefresh::WithRulers);
}

void keepColumnsWithinBorder(FramePageId id, int lineBefore) {
  const FramePage* frame = framePage(id);
  if (!frame) return;
  const int line = lineWidthOf(PageBoxItem(id));
  const Rect& box = frame->box();
  LayoutBlocks layout = *frame->layout;
  const auto keep = [&](std::int32_t& edge, int from, int inwards) {
    const int room = edge == GuideUnused ? 0 : (edge - from) * inwards;
    if (room != line && (room == lineBefore || room < line)) edge = from + line * inwards;
  };
  keep(layout.leftColumnEdge, box.left, 1);
  keep(layout.rightColumnEdge, box.right, -1);
  for (int i = 0; i < countColumns(layout); ++i) {
    keep(layout.columns[i].top, box.top, 1);
    keep(layout.columns[i].bottom, box.bottom, -1);
  }
  if (layout != *frame->layout) setLayout(id, layout);
}

}  // namespace fv
