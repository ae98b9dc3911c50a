// A page size to choose: the list of their names, which way the paper lies, and buttons for those of the user's own.
#pragma once

#include "docfile/first_page.h"
#include "platform/desktop/dialogs/dialog.h"

namespace fv {

// Whenever the page is shown: the sizes may have changed. The selection counts at first, and for another mode.
void listPageSizes(const Dialog& page, PublishingMode mode, const FirstPage& selected);
void hearPageSizeList(const Dialog& page, int id, int notification);
FirstPage chosenPageSize(const Dialog& page);

}  // namespace fv
