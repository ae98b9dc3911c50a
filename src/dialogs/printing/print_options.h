// How pages lie on the sheets, what stands around them, and schemes that keep all this under a name.
#pragma once

#include "drawing/printing/print_schemes.h"
#include "platform/desktop/dialogs/dialog.h"

namespace fv {

void registerPrintOptions();
void fillSchemes(const Dialog& dialog, int list);  // with the one in use selected

// Without PostScript a printer can't take the inks that the scheme asks for: then the usual one holds. The user is told
// when it was his choice.
void CheckSchemeForPrinter(const Dialog& dialog, bool tells);

}  // namespace fv
