// The clipart browser, a program of its own, and the galleries that it knows.
#pragma once

#include <string>
#include <vector>

#include "platform/desktop/menu.h"

namespace fv {

std::string clipartBrowserPath();  // empty when it isn't installed
bool HasClipartBrowser();

struct ClipartGallery {
  std::string name;
  std::string disc;   // to ask for
  std::string place;  // of its file on that disc
};
std::vector<ClipartGallery> clipartGalleries();  // at most 10, as many as there are commands

// One item for each gallery, with numbers from the first one up; how many.
int FillGalleryMenu(MenuItems& menu, int firstCommand);

}  // namespace fv
