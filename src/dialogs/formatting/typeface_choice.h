// A list of typefaces for bullets and capitals, of which the first is that of the paragraph.
#pragma once

#include <cstdint>

#include "model/objects/attributes.h"
#include "platform/desktop/dialogs/control.h"

namespace fv {

void listTypefaces(const Control& list, std::int16_t font);
std::int16_t chosenTypeface(const Control& list);

}  // namespace fv
