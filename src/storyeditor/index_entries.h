// Marks by which words get into the index.
#pragma once

#include "storyeditor/editor.h"

namespace fv::storyeditor {

void markIndexEntry(Editor& editor);  // the dialog that sets, changes and finds them

}  // namespace fv::storyeditor
