// A picture as it goes to other programs, through the clipboard or by dragging.
#pragma once

#include "companions/picture_loading.h"
#include "platform/desktop/windows/clipboard.h"

namespace fv::companions {

// One format: drawings go as a metafile that knows its size, pixels as a bitmap.
DataObject pictureData(const LoadedPicture& picture);

// A drawing as a metafile of the old kind, which every program reads.
Metafile oldMetafile(const Metafile& drawing);

}  // namespace fv::companions
