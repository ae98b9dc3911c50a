// The order of pages, their flags and the fonts that each uses.
#pragma once

#include "docfile/records/record_upgrades.h"
#include "model/pages/page_table.h"
#include "platform/files/compound_file.h"

namespace fv {

FileError WritePageTableStream(Storage& pages, const PageTable& table);
// The pages themselves are read when they are needed.
FileError ReadPageTableStream(const Storage& pages, PageTable& table);

}  // namespace fv
