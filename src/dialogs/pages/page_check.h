// Whether a page can be as the fields of a dialog say.
#pragma once

#include "dialogs/objects/layout_fields.h"

namespace fv {

// False: the user was told, and the focus is in the field.
bool isSoundPage(const Dialog& dialog, const LayoutValues& values);

}  // namespace fv
