// Groups have no shape of their own: their members are drawn, also those of groups within.
#pragma once

#include "drawing/object_drawers.h"

namespace fv {

void DrawGroupMembers(const DrawContext& context, PageObject& group);

// What lies in the group shows again; it is live again.
void FlagOwnedObjectsDirty(const PageObject* group);
void MarkOwnedObjectsLive(const PageObject* group);

}  // namespace fv
