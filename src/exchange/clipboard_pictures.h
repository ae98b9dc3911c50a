// Bitmaps on the clipboard: what other programs get to see of copied objects, and what comes from them.
#pragma once

#include <string>
#include <vector>

#include "platform/clipboard.h"
#include "textedit/paste_buffer.h"

namespace fv {

// Copied objects as the page shows them, as a PNG file. Empty for none, or when the picture would be too large.
std::vector<std::uint8_t> pictureOfObjects(const PasteBuffer& copied);

bool hasPicture(const DataObject& data);
// It waits for its place; its data goes into the publication. False when it cannot be read.
bool placePicture(const DataObject& data);

// A picture whose data stands in the publication is drawn from this file; empty for others.
std::string embeddedPictureFile(const PageObject& picture);

}  // namespace fv
