// Whether this system has the fonts of a publication.
#pragma once

#include <string>
#include <vector>

namespace fv {

struct Publication;
struct ShownPage;

// After a publication was opened, and when the system's fonts or the printer may have changed. Texts whose fonts look
// different now are composed again, and the user hears of missing fonts.
void CheckPublicationFonts(ShownPage& shown, int fileVersion, bool buildTable);

// Names of the fonts that texts use, in the order of the table; missing ones begin with "?".
std::vector<std::string> ListUsedFonts(const Publication& publication);

}  // namespace fv
