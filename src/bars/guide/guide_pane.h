// The guide beside the page: what the item under the pointer does, pages about working with the program, tips and demo
// tours. Its texts have links; what a word means is shown in a small window over it.
#pragma once

#include <string>
#include <vector>

#include "platform/desktop/windows/canvas.h"
#include "shared/hook.h"

namespace fv {

// Filled by whoever has tours to show.
struct GuideTexts {
  Hook<std::vector<std::string>()> tours;
  Hook<void(std::size_t tour)> startTour;
};
GuideTexts& guideTexts();

// A canvas on the bar, which owns it.
Canvas createGuidePane(const Canvas& bar);

}  // namespace fv
