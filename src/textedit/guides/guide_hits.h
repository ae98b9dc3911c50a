// The guide under the pointer, and how far it can be dragged.
#pragma once

#include <optional>

#include "platform/desktop/windows/pointer.h"
#include "textedit/guides/guide_drawing.h"

namespace fv {

// Of the selected frame first, then the pages'. Within 4 pixels; hidden and locked guides are not found, nor column
// guides below a filled object, nor those of pages on the selected one, which is moved there.
std::optional<GuideLine> HitTestGuide(Point point);
PointerShape guidePointer(GuideKind kind);

// Columns keep a least width, and stay in their frame or on their page.
int limitGuide(const GuideLine& guide, int place);

// An unused place for a ruler guide; guides that lie beside the pages count as unused.
std::optional<int> FindFreeRulerGuide(GuideKind kind, const ObjectList& list);

// Writes it into its page's or frame's layout.
void CommitGuide(const GuideLine& guide);

}  // namespace fv
