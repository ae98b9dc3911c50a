// Typing, saving, undo and language, as a page of the Preferences.
#pragma once

namespace fv {

void registerGeneralOptions();

}  // namespace fv
