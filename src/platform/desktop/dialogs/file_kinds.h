// What the desktop knows of a file, for the most part by its name alone.
#pragma once

#include <string>
#include <string_view>

#include "platform/graphics/image.h"

namespace fv {

// As the user's desktop calls this kind of file; empty when it doesn't know it.
std::string fileKindName(std::string_view fileName);

// Whether the desktop may run the file in place of showing it. Its contents count as well.
bool isProgramFile(const std::string& path);

// A square of side x scale pixels. Where the desktop has no icon it is the program's own.
const Image& fileKindIcon(std::string_view fileName, bool folder, int side, double scale = 1);

}  // namespace fv
