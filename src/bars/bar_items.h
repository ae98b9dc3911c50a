// Items put on bars and taken off them.
#pragma once

#include "bars/bar.h"

namespace fv {

// Before the item that stands there, or behind all.
void InsertBarItem(Bar& bar, std::size_t place, BarItem item);
// The next one begins its group then. A bar that has nothing left goes, too; false says so.
bool DeleteBarItem(const BarRef& bar, std::size_t place);

// Where something dropped at a point of its canvas would stand.
std::size_t BarItemFromPoint(const Bar& bar, Point point);

bool isLeftEmpty(const Bar& bar);  // one of the user's, of no use without buttons

// Some bars fill themselves.
bool canChangeItems(const Bar& bar);

}  // namespace fv
