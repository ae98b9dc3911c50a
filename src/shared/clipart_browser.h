// The clipart browser, a program of its own, and the galleries that it knows.
#pragma once

#include <string>
#include <vector>

namespace fv {

// Calls to the window of the browser, with a name as their text: of a gallery in the list below or its path, of a
// category, of a picture.
enum class BrowserMessage { Refresh, Restore, Gallery, Category, Picture };
// From the browser to the window for which it was started. The last two carry the path of the object's file.
enum class OwnerMessage { BrowserIsThere = 100, ObjectSaved, ObjectClosed };

std::string clipartBrowserPath();  // empty when it isn't installed
bool HasClipartBrowser();

struct ClipartGallery {
  std::string name;
  std::string disc;   // to ask for
  std::string place;  // of its file on that disc
};
std::vector<ClipartGallery> clipartGalleries();  // at most 10, as many as there are commands

}  // namespace fv
