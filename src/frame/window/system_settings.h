// Colors, fonts and formats of the desktop that changed while the program runs.
#pragma once

#include "platform/desktop/windows/window.h"

namespace fv {

void HandleSettingChange(SettingsSection section);
void readDecimalSeparator();

}  // namespace fv
