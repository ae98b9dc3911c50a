// What cameras write into a JPEG file beside the picture: how they were held, but also where and when, and by whom.
#pragma once

#include <cstdint>
#include <vector>

#include "platform/files/bytes.h"

namespace fv {

// Of one piece of notes. 1 upright, up to 4 mirrored or upside down, from 5 on its side; 0 when it does not tell.
int orientationIn(Bytes notes);

// The same picture, which stands as before, for everybody to see. Films and further pictures behind it go, too.
std::vector<std::uint8_t> withoutCameraNotes(Bytes jpeg);

}  // namespace fv
