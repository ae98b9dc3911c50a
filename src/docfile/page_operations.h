// Pages inserted, copied and removed, with their frames.
#pragma once

#include "model/page_table.h"

namespace fv {

// These give false, and change nothing, when the publication would have too many pages. The place behind the last page
// is allowed for new ones.
bool InsertBlankPages(int count, PageNumber at);
// Behind the last one, as a part of the newest undo step.
bool AppendBlankPage();
void removePagesBehind(PageNumber last, PageNumber shown);  // when that step is taken back
bool CopyPages(int count, PageNumber page, PageNumber at);
bool CopyPageRange(PageNumber first, PageNumber last, PageNumber target);

// Whether the page shown was among them. At least one page must stay.
bool DeletePages(PageNumber first, PageNumber last);
void DeleteMarkedPages();  // those with PageFlags::ToBeDeleted

}  // namespace fv
