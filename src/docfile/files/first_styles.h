// The named styles that publications begin with until the user has saved his own.
#pragma once

#include <vector>

#include "model/objects/objects.h"

namespace fv {

struct Publication;

// Made from the default text of the publication; the first one goes to the front of the list.
std::vector<OwnedObject> firstStyles(Publication& publication);

}  // namespace fv
