// Pictures of the clipart browser as objects on the page: a double click opens the browser, where another one can be
// chosen.
#pragma once

#include <string>

namespace fv {

void registerClipartObjects();

// What the browser tells of the object that it works on; the file is the one that it was given.
void clipartObjectSaved(const std::string& file);
void clipartObjectClosed(const std::string& file);

}  // namespace fv
