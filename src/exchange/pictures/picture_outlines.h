// The outline of what a picture shows, for text that follows it.
#pragma once

#include <vector>

#include "model/objects/objects.h"

namespace fv {

// A polygon in the unturned coordinates of the picture, with room around all that is neither white nor transparent.
// Empty when there is nothing to follow.
std::vector<Point> outlineOfMotif(const PageObject& picture, const Standoffs& room);

}  // namespace fv
