// Where each picture of the current category stands in the view. Nothing here knows a window.
#pragma once

#include <algorithm>

#include "platform/graphics/types.h"

namespace fv::companions {

struct CellMetrics {
  Size cell{142, 118};
  Size gap{8, 8};
  int margin = 16;
  friend bool operator==(const CellMetrics&, const CellMetrics&) = default;

  Size step() const { return {cell.width + gap.width, cell.height + gap.height}; }
};

// Scrolled by whole rows.
struct ViewLayout {
  CellMetrics metrics;
  Size room;
  int count = 0;
  bool details = false;  // one in a row, with its texts beside it
  int firstRow = 0;

  int columns() const {
    if (details) return 1;
    return std::max(1, (room.width - metrics.margin - metrics.cell.width) / metrics.step().width + 1);
  }
  int rows() const { return (count + columns() - 1) / columns(); }
  int rowsInView() const { return std::max(1, (room.height - metrics.margin) / metrics.step().height); }
  int lastFirstRow() const { return std::max(0, rows() - rowsInView()); }

  int rowOf(int place) const { return place / columns(); }
  // Of what can be seen, also in part: from the first to behind the last.
  int firstInView() const { return firstRow * columns(); }
  int endInView() const { return std::min(count, (firstRow + rowsInView() + 2) * columns()); }

  Rect cellOf(int place) const {
    const int x = metrics.margin + place % columns() * metrics.step().width;
    const int y = metrics.margin + (rowOf(place) - firstRow) * metrics.step().height;
    return {x, y, x + metrics.cell.width, y + metrics.cell.height};
  }
  // With the texts at its right.
  Rect placeOf(int place) const {
    Rect cell = cellOf(place);
    if (details) cell.right = std::max(cell.right, room.width);
    return cell;
  }
  int pictureAt(Point point) const {
    for (int place = firstInView(); place < endInView(); ++place) {
      const Rect area = placeOf(place);
      if (point.x >= area.left && point.x <= area.right && point.y >= area.top && point.y <= area.bottom) return place;
    }
    return -1;
  }
};

}  // namespace fv::companions
