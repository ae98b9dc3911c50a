// The table of contents and the index name pages. When headings and marked words have come to other ones since, their
// entries get the numbers of today; what the user has changed in them stays.
#pragma once

namespace fv {

void renewListNumbers();  // the newest undo step takes this back with itself
// Before pages are printed: names the lines on them whose words are found nowhere. True when there are none, or the
// user goes on; else the caret stands in the first one.
bool userAcceptsLostLines();
void registerListNumbers();

}  // namespace fv
