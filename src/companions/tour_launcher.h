// Starts a guided tour that a help page names, and shows that it is on its way.
#pragma once

#include <string>
#include <string_view>

namespace fv::companions {

struct TourRequest {
  std::string file;
  std::string title;
};
// "FV50 DEMO file [title]", with exactly one blank between two words. False: it came from somewhere else.
bool readTourRequest(std::string_view commandLine, TourRequest& request);

void launchTour(std::string_view commandLine);

}  // namespace fv::companions
