// Typing, saving, undo and language, as a page of the Preferences.
#pragma once

#include <string>
#include <vector>

#include "shared/hook.h"

namespace fv {

// What turns files of other programs into text. Without a filter its list stays empty.
struct TextFilters {
  Hook<std::vector<std::string>()> names;
  Hook<int()> current;                 // its place among them
  Hook<void(int filter)> use;          // from now on
  Hook<bool(int filter)> isAvailable;  // false: its program is not installed
};
TextFilters& textFilters();

void registerGeneralOptions();

}  // namespace fv
