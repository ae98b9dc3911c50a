// The library that draws the pages of a PDF file gives grays as red, green and blue, which a press prints with all its
// inks. For a document without colors they are written anew, as grays.
#pragma once

#include <string>

#include "platform/files/files.h"

namespace fv {

FileError turnToGrays(const std::string& path);

}  // namespace fv
