// What stood on the pages in memory when a step began. Undo takes back only pages that the step was told of, so a
// change of another one would stay; builds with assertions look for them.
#pragma once

#include <utility>
#include <vector>

#include "model/objects/objects.h"

namespace fv {

struct Publication;

class PagesBefore {
 public:
  explicit PagesBefore(const Publication& publication);
  // Whether the newest step keeps each page that is otherwise now.
  bool allKept(const Publication& publication) const;

 private:
  using Objects = std::vector<std::pair<ObjectId, PageObject::Data>>;
  std::vector<std::pair<PageSlot, Objects>> pages_;
};

}  // namespace fv
