// The outline of what a picture shows, for text that follows it.
#pragma once

#include <vector>

#include "model/objects.h"

namespace fv {

// A polygon in the unturned coordinates of the picture, around all that is neither white nor transparent. Empty when
// there is nothing to follow: the picture is white, or fills its frame.
std::vector<Point> outlineOfMotif(const PageObject& picture);

}  // namespace fv
