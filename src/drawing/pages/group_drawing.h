// Groups have no shape of their own: their members are drawn, also those of groups within.
#pragma once

#include "drawing/object_drawers.h"

namespace fv {

void DrawGroupMembers(const DrawContext& context, PageObject& group);

}  // namespace fv
