// Which numbers of a frame page and of an object are translated, and in which context.
#pragma once

#include "model/frames/frame_pages.h"

namespace fv {

void RemapPageRecordIds(FrameTable& table, FrameIndex index);
void RemapObjectIds(PageObject* object, bool withOleLookUp);

}  // namespace fv
