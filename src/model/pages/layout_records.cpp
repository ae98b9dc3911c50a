#include "model/pages/layout_records.h"

#include "model/frames/frame_page_in_force.h"
#include "model/publication.h"
#include "model/shown_page.h"
#include "model/view_words.h"
#include "shared/error_codes.h"
#include "shared/error_reporter.h"

namespace fv {

bool operator==(const LayoutRecord& a, const LayoutRecord& b) {
  return a.blocks() == b.blocks() && a.gridSpacingX == b.gridSpacingX && a.gridSpacingY == b.gridSpacingY &&
         a.horizontalGuides == b.horizontalGuides && a.verticalGuides == b.verticalGuides &&
         a.gridOrigin == b.gridOrigin && a.unitLengthX == b.unitLengthX && a.divisionsX == b.divisionsX &&
         a.unitLengthY == b.unitLengthY && a.divisionsY == b.divisionsY;
}

LayoutTarget& layoutTarget() { return session().part<LayoutTarget>(); }
LayoutRecord* currentLayout() { return layoutTarget().record; }

void SetLayoutTargetList(ObjectList* list) { layoutTarget().list = list; }
LayoutRecord* SelectLayoutRecord(ObjectList* list) { return layoutTarget().record = list ? &list->layout : nullptr; }

LayoutScope::LayoutScope(ObjectList* list) : before_(layoutTarget()) {
  SetLayoutTargetList(list);
  SelectLayoutRecord(list);
}
LayoutScope::~LayoutScope() { layoutTarget() = before_; }

void SetGridSpacing(int x, int y) {
  LayoutRecord* layout = currentLayout();
  if (!layout) return;
  layout->gridSpacingX = x;
  layout->gridSpacingY = y;
}

int SetMarginBox(int left, int top, int right, int bottom) {
  if (LayoutRecord* layout = currentLayout()) layout->margins = {left, top, right, bottom};
  return bottom;
}

void SetGridBlock(int originX, int originY, int unitLengthX, int divisionsX, int unitLengthY, int divisionsY) {
  LayoutRecord* layout = currentLayout();
  if (!layout) return;
  layout->gridOrigin = {originX, originY};
  layout->unitLengthX = unitLengthX;
  layout->divisionsX = divisionsX;
  layout->unitLengthY = unitLengthY;
  layout->divisionsY = divisionsY;
}

ColumnSettings DefaultColumnSettings() { return {}; }
Margins& rememberedMargins() { return session().part<RememberedMargins>().margins; }

int countColumns(const LayoutBlocks& layout) {
  int gutters = 0;
  while (gutters < MaxColumns - 1 && layout.gutters[gutters].firstLine != GuideUnused) ++gutters;
  return gutters + 1;
}

ColumnSides columnSides(const LayoutBlocks& layout, int column) {
  const bool last = column >= MaxColumns - 1 || layout.gutters[column].firstLine == GuideUnused;
  return {column == 0 ? layout.leftColumnEdge : layout.gutters[column - 1].secondLine,
          last ? layout.rightColumnEdge : layout.gutters[column].firstLine};
}

int ColumnWidth(int count, int gutter) {
  const LayoutRecord* layout = currentLayout();
  if (!layout || count < 1) return 0;
  return int((std::int64_t(layout->margins.right) - layout->margins.left - std::int64_t(gutter) * (count - 1)) / count);
}

int CountLayoutGuides() { return currentLayout() ? countColumns(*currentLayout()) : 1; }

int GutterWidth(int count) {
  const LayoutRecord* layout = currentLayout();
  if (count == 1 || !layout) return 283;
  return layout->gutters[0].secondLine - layout->gutters[0].firstLine;
}

// A negative margin is a very large one without its sign, and so becomes the half.
void ClampMarginsToArea(Margins& margins, const Rect& area) {
  const std::uint32_t halfWidth = std::max(0, area.width() / 2), halfHeight = std::max(0, area.height() / 2);
  margins.left = std::min(margins.left, halfWidth);
  margins.right = std::min(margins.right, halfWidth);
  margins.top = std::min(margins.top, halfHeight);
  margins.bottom = std::min(margins.bottom, halfHeight);
}

void ClampColumnSettings(ColumnSettings& settings) {
  settings.count = std::clamp<std::uint32_t>(settings.count, 1, MaxColumns);
  if (settings.count == 1) settings.gutter = 0;
}

void LayOutEqualColumns(ColumnSettings* settings, bool keep) {
  LayoutRecord* layout = currentLayout();
  if (!layout) return;
  int width = 0;
  if (settings) {
    ClampColumnSettings(*settings);
    const int gutter = int(settings->gutter);
    layout->gutters.fill({});
    layout->leftColumnEdge = layout->margins.left;
    layout->rightColumnEdge = layout->margins.right;
    width = ColumnWidth(int(settings->count), gutter);
    int x = layout->margins.left;
    for (std::uint32_t i = 1; i < settings->count; ++i) {
      layout->gutters[i - 1] = {x + width, x + width + gutter};
      x += width + gutter;
    }
  }
  RecomputeColumnEntries(width, keep, 1);
}

void RecomputeColumnEntries(int width, bool keep, int mode) {
  LayoutRecord* layout = currentLayout();
  if (!layout) return;
  const int columns = countColumns(*layout);
  int top = layout->margins.top, bottom = layout->margins.bottom;
  for (int i = 0; i < int(layout->columns.size()); ++i) {
    ColumnEntry& entry = layout->columns[i];
    if (i >= columns) {
      if (mode != 0) entry.top = entry.bottom = GuideUnused;
      continue;
    }
    if (mode != 0) {
      if (!keep || entry.top == GuideUnused || mode == -1) {
        entry.top = top;
        entry.bottom = bottom;
      } else {  // later new columns take after the last one that was there
        top = entry.top;
        bottom = entry.bottom;
      }
    }
    if (width == 0) {
      const ColumnSides sides = columnSides(*layout, i);
      width = sides.right - sides.left + 1;
    }
    entry.width = width;
    if (mode != 1) width = 0;
  }
}

}  // namespace fv
