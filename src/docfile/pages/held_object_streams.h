// The objects of the master pages and of the pasteboard, which are stored once for all pages.
#pragma once

#include "docfile/records/record_upgrades.h"
#include "docfile/streams/font_streams.h"
#include "model/shown_page.h"
#include "platform/files/compound_file.h"

namespace fv {

struct ShownPage;

FileError WriteHeldObjects(Storage& document, ShownPage& shown, FontUse& fonts);
FileError ReadHeldObjects(const Storage& document, const SourceFile& source, Publication& publication);

}  // namespace fv
