// Pictures on the clipboard: what other programs get to see of copied objects, and what comes from them.
#pragma once

#include <string>

#include "platform/desktop/windows/clipboard.h"
#include "textedit/objects/paste_buffer.h"

namespace fv {

// Objects as the page shows them, which have just been copied: as a bitmap, and as metafiles on wish. False for a
// picture whose file is lost.
bool addPicturesOf(const PasteBuffer& copied, bool asMetafiles, DataObject& data);

// It waits for its place, unless there is a corner; its data goes into the publication. False when it cannot be read.
bool placePicture(const DataObject& data, std::string_view format, std::optional<Point> corner = {});

}  // namespace fv
