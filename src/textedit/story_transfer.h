// Stories as a stream of bytes: letters with short codes between them for all that changes their look. The story editor
// and the clipboard take them in this form.
#pragma once

#include <string>

#include "model/objects.h"

namespace fv {

// With a header that names the style, the page and the text object.
std::string WriteStoryText(PageObject* text, bool header = true);
// Some words of a text; line ends are CR LF.
std::string WriteClipText(PageObject* text, std::int32_t first, std::int32_t end);

// All texts of the story into a new file that only the user can read; its path is put in. The number of texts; -1 when
// the file cannot be made.
int ExportStoryText(PageObject* text, std::string& path);

}  // namespace fv
