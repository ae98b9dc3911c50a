// Wizards, tips and hints that the program offers, as a page of the Preferences.
#pragma once

namespace fv {

void registerEaseOptions();

}  // namespace fv
