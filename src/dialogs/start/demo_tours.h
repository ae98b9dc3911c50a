// The guided tours that are installed, in the order of the settings.
#pragma once

#include <string>
#include <vector>

namespace fv {

struct DemoTour {
  std::string title;
  std::string file;     // below the demo folder
  int number = 0;       // 0: it has none
  std::string picture;  // with its folder; empty: none
};
std::vector<DemoTour> demoTours();
bool startDemoTour(const DemoTour& tour);  // false: it can't be shown, and the user was told

void registerDemoTours();  // what is seen until a player is ready

}  // namespace fv
