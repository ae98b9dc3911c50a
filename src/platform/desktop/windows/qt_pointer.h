// Pointer shapes as the toolkit's.
#pragma once

#include <QCursor>

#include "platform/desktop/windows/pointer.h"

namespace fv {

const QCursor& cursorOf(PointerShape shape);
void pointerMoved(Point place);  // told by each event, for movement while it is hidden

}  // namespace fv
