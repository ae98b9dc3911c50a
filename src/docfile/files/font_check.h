// Whether this system has the fonts of a publication.
#pragma once

#include <string>
#include <vector>

#include "docfile/streams/font_streams.h"
#include "model/shown_page.h"

namespace fv {

struct PageObject;
struct ShownPage;

// After a publication was opened, and when the system's fonts or the printer may have changed. Texts whose fonts look
// different now are composed again, and the user hears of missing fonts.
void CheckPublicationFonts(ShownPage& shown, int fileVersion, bool buildTable);

// Of all letters of a text or drawing. Portfolio designs show none.
FontUse fontsSeenIn(PageObject& object);
// Names of the fonts of all letters, in the order of the table; missing ones begin with "?".
std::vector<std::string> ListUsedFonts(ShownPage& shown);

}  // namespace fv
