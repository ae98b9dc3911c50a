// Lists to choose a language of the dictionaries, or a unit for lengths.
#pragma once

#include <string_view>

#include "platform/desktop/dialogs/dialog.h"
#include "shared/attribute_units.h"

namespace fv {

struct ProofLanguage;

void listLanguages(const Control& list, std::string_view selected);  // by its tag; disabled without a dictionary
const ProofLanguage* chosenLanguage(const Control& list);            // none: nothing is selected

void listUnits(const Control& list, Axis axis);  // the one in use is selected
UnitType chosenUnit(const Control& list, Axis axis);
void useUnits(UnitPair units);  // from now on, and in new publications of this kind

}  // namespace fv
