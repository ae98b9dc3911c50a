// Colors of picture files that bring a profile along, as they look among all others.
#pragma once

#include "platform/files/bytes.h"
#include "platform/graphics/image.h"

namespace fv {

// Whether the profile changes nothing that can be seen; so does none, and one that cannot be read.
bool isStandardProfile(Bytes profile);
void toStandardColors(Image& picture, Bytes profile);

}  // namespace fv
