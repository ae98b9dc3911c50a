// Where the items of a list stand in each of its four views. Places are those of the whole content, of which the canvas
// shows a part.
#pragma once

#include <array>

#include "ftppublish/remote_items.h"
#include "platform/desktop/windows/events.h"
#include "platform/graphics/types.h"

namespace fv::ftppublish {

inline constexpr int LargeIcon = 48;

enum class ItemView { LargeIcons = 0, Details = 1, SmallIcons = 2, List = 3 };

class ItemLayout {
 public:
  ItemView view = ItemView::Details;
  Size shown;  // what the canvas has room for, the header included
  int count = 0;
  std::array<int, ItemColumns> columns;  // widths

  ItemLayout();

  int headerHeight() const;  // 0 in the views without one
  bool scrollsSideways() const { return view == ItemView::List || view == ItemView::Details; }
  Size content() const;  // without the header
  Size cell() const;
  Rect placeOf(int index) const;
  int itemAt(Point p) const;                 // -1: none
  int itemBeside(int index, Key key) const;  // where an arrow or page key leads

  Rect columnPlace(ItemColumn column) const;  // in the header
  int columnEndAt(int x) const;               // the column whose end can be dragged from there; -1: none

 private:
  int perLine() const;  // items beside each other, in a list below each other
};

}  // namespace fv::ftppublish
