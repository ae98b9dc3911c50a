// The table of contents and the index name pages. When headings and marked words have come to other ones since, their
// entries get the numbers of today; what the user has changed in them stays.
#pragma once

namespace fv {

void renewListNumbers();  // the newest undo step takes this back with itself
void registerListNumbers();

}  // namespace fv
