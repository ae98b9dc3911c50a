// The About box, and the same picture while a start takes long.
#pragma once

#include <functional>
#include <vector>

namespace fv {

void registerAboutBox();

// Only once the start has taken so long that the user asks where the program is; before that a window would just flash.
void ShowSplashScreen();
void CloseSplashScreen();

// Each picture of the animation comes once before any comes again, and none twice in a row.
class PictureOrder {
 public:
  explicit PictureOrder(int count, std::function<unsigned()> random = {});
  int next();  // from 0

 private:
  int count_;
  int last_ = -1;
  std::vector<int> left_;
  std::function<unsigned()> random_;
};

}  // namespace fv
