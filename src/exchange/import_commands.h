// Files that are brought into the publication.
#pragma once

#include <string>

#include "platform/files/bytes.h"

namespace fv {

// What a file of plain text says, with "\n" at its line ends. It may come from any system: letters of two bytes, UTF-8
// or the Windows page. Empty when it is no text. On wish single line ends only divide lines, and empty ones paragraphs.
std::string textOfFile(Bytes content, bool joinLines);

void addImportCommands();

}  // namespace fv
