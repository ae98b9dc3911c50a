// Copies that are dragged off the selected object with Control.
#pragma once

#include <vector>

#include "model/objects/objects.h"

namespace fv {

// With all that belongs to it, above everything else on the page shown; of several selected objects each one. Nothing
// is selected.
std::vector<PageObject*> copyOnPage(PageObject* source);

// The copy of the selected object follows the pointer; Escape leaves nothing of it.
bool startCopyDrag();

}  // namespace fv
