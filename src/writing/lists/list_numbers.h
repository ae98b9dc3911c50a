// The table of contents and the index name pages. When headings and marked words have come to other ones since, their
// entries get the numbers of today; what the user has changed in them stays.
#pragma once

namespace fv {

// Before they are printed; the newest undo step takes this back with itself. Names to the user the lines whose words
// are found nowhere. False when he wants to see to them first.
bool renewListNumbers();
void registerListNumbers();

}  // namespace fv
