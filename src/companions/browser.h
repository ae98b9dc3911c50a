// The clipart browser from its command line to its end.
#pragma once

#include <string>
#include <vector>

namespace fv::companions {

struct BrowserStart {
  std::string gallery;       // to open; empty: none was named
  std::string embeddedFile;  // data of an object in the owner's publication
};
// What begins with a slash is a switch, unless there is a file of that name. Fills in browserState().
BrowserStart readCommandLine(const std::vector<std::string>& arguments);

int runBrowser(std::vector<std::string> arguments);  // the exit code of the program

}  // namespace fv::companions
