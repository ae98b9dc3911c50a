// What a print job asks of those who show how far it is. Filled when the program starts; without them it runs alone.
#pragma once

#include <string>

#include "model/types.h"
#include "shared/hook.h"

namespace fv {

struct PrintHooks {
  Hook<void(PageNumber page)> progress;
  Hook<bool()> cancelled;          // runs waiting events
  Hook<std::string()> chooseFile;  // where to print to; empty: nowhere
};
PrintHooks& printHooks();

}  // namespace fv
