// Larger drawings that come with the program: on the pages of wizards, about the program, beside tips. Their accents
// take the color of the interface.
#pragma once

#include <string_view>

#include "platform/graphics/image.h"
#include "platform/graphics/types.h"

namespace fv {

Size pictureSize(std::string_view name);  // as it was drawn; nothing for an unknown name
Image pictureImage(std::string_view name, double scale = 1);

}  // namespace fv
