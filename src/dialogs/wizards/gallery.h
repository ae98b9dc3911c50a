// A page with a list (6001), a preview (1093) and details (401).
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "frame/dialog_kit/dialog_registry.h"
#include "frame/dialog_kit/moving_picture.h"

namespace fv {

struct GalleryList {
  std::function<std::vector<std::string>()> names;
  std::function<void(const std::string& name, MovingPicture& preview)> show;
  std::function<std::string(const std::string& name)> details;
  std::function<int(const std::string& name)> chosen;  // with Next: a page number, 0 or -1
  std::string selected;                                // at first
};
DialogHandlers galleryHandlers(std::function<GalleryList()> list);

}  // namespace fv
