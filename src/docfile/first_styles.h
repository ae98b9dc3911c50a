// The named styles that publications begin with until the user has saved his own.
#pragma once

#include <vector>

#include "model/objects.h"

namespace fv {

// For the open publication, whose default text they are made from; the first one goes to the front of the list.
std::vector<OwnedObject> firstStyles();

}  // namespace fv
