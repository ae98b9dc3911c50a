// Text from the clipboard, with as much of its look as the format tells.
#pragma once

#include <string_view>

namespace fv {

class DataObject;

// Into the story that is being edited, where the paragraph at the caret stays as it is; else into the selected frame,
// or onto the page. False when nothing came of it.
bool pasteText(const DataObject& data, std::string_view format);

}  // namespace fv
