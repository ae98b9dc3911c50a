// Marks by which words get into the index.
#pragma once

#include "storyeditor/editor.h"

namespace fv::storyeditor {

void markIndexEntry(Editor& editor);                  // the dialog that sets, changes and finds them
std::string_view shownEntry(std::string_view entry);  // without the slash of a sub entry that it lacks

}  // namespace fv::storyeditor
