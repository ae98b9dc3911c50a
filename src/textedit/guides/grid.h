// The grid under the page: its points lie at ticks of the rulers, so it becomes finer as the user zooms in.
#pragma once

#include "drawing/object_drawers.h"

namespace fv {

// Along one axis. Point n lies at origin + n x unit / divisions, so that rounding never adds up.
struct GridAxis {
  int origin = 0;
  int unit = 0;  // document units from one number of the ruler to the next; 0: no grid
  int divisions = 1;

  int at(std::int64_t n) const { return int(origin + n * unit / std::max(divisions, 1)); }
  int spacing() const { return unit / std::max(divisions, 1); }
};
struct LayoutGrid {
  GridAxis x;
  GridAxis y;
  int step = 1;  // every so many ruler ticks lies a point
};
LayoutGrid layoutGrid();  // of the rulers; without them as the page's record has it

// Takes the grid into the current layout record, which goes into the file.
void UpdateGridFromRulers();
void RefreshLayoutGrid();

// The nearest point of the grid; of two equally near ones the lower.
int nearestGridPoint(const GridAxis& axis, int step, int place);

void DrawGridDots(const DrawContext& context);

}  // namespace fv
