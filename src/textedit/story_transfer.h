// Stories as a stream of bytes: letters, with short codes between them for all that changes their look. The story
// editor takes them in this form.
#pragma once

#include <string>

#include "model/objects.h"

namespace fv {

// A text object with a header that names its style, its page and itself. A later part of a block has none.
std::string WriteStoryText(PageObject* text);

// All texts of the story into a new file that only this user can read. The number of texts, -1 when it cannot be
// written.
int ExportStoryText(PageObject* text, std::string& path);

}  // namespace fv
