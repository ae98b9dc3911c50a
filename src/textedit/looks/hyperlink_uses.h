// Where the links of the publication stand.
#pragma once

#include <string>
#include <vector>

#include "textedit/looks/story_links.h"
#include "textedit/objects/going_to_objects.h"

namespace fv {

enum class StringId : int;

struct LinkUse {
  std::uint16_t link = 0;
  StoryLink words;      // empty: the object itself is linked
  std::string excerpt;  // how they begin
  ObjectId object;
  StringId kind{};
  PageNumber page;
  bool onMaster = false;
  bool onPasteboard = false;
  StoryOrObject place;
};
std::vector<LinkUse> linkUses();

}  // namespace fv
