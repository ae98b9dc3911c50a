// File > Print and File > Print Settings.
#pragma once

namespace fv {

void addPrintCommands();

}  // namespace fv
