// Left and right pages have mirrored margins. A page that comes to stand on the other side, since one was put in or
// taken out before it, gets those of that side, and what stands between them moves along.
#pragma once

#include <unordered_map>

#include "model/pages/page_table.h"

namespace fv {

struct Publication;

// Made before pages are moved.
class PageSides {
 public:
  explicit PageSides(Publication& publication);
  void addCopy(PageSlot copy, PageSlot of);  // a new page that is laid out like that one
  void turnPages() const;                    // at the end, while each page still stands alone

 private:
  Publication& publication_;
  std::unordered_map<int, bool> isLeft_;  // for which side each page is laid out
};

}  // namespace fv
