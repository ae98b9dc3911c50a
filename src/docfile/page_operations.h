// Pages inserted, copied and removed, with their frames.
#pragma once

#include "model/page_table.h"

namespace fv {

struct ShownPage;

// These give false, and change nothing, when the publication would have too many pages. The place behind the last page
// is allowed for new ones.
bool InsertBlankPages(ShownPage& shown, int count, PageNumber at);
// Behind the last one, as a part of the newest undo step.
bool AppendBlankPage(ShownPage& shown);
void removePagesBehind(ShownPage& shown, PageNumber last, PageNumber next);  // when that step is taken back
bool CopyPages(ShownPage& shown, int count, PageNumber page, PageNumber at);
bool CopyPageRange(ShownPage& shown, PageNumber first, PageNumber last, PageNumber target);

// Whether the page shown was among them. At least one page must stay.
bool DeletePages(ShownPage& shown, PageNumber first, PageNumber last);
void DeleteMarkedPages(ShownPage& shown);  // those with PageFlags::ToBeDeleted

}  // namespace fv
