// Data that is dragged from another program, which lets it be copied, and dropped at once.
#pragma once

#include "platform/desktop/windows/clipboard.h"

namespace fv {

void dropData(const Canvas& canvas, Point at, const DataObject& data);

}  // namespace fv
