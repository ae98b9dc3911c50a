// Text from the clipboard, with as much of its look as the format tells.
#pragma once

#include <optional>
#include <string_view>

#include "platform/graphics/types.h"

namespace fv {

class DataObject;

// Into the story that is being edited, where the paragraph at the caret stays as it is; else into the selected frame,
// or onto the page, where a corner can be given. False when nothing came of it.
bool pasteText(const DataObject& data, std::string_view format, std::optional<Point> corner = {});

}  // namespace fv
