// The dialogs for characters, paragraphs, lines and fills, at work on a style instead of the selection.
#pragma once

#include "model/objects/objects.h"

namespace fv {

// The buttons that open them, as the Style Palette numbers them.
enum class StyleButton : int {
  Line = 13,
  Fill = 14,
  Character = 15,
  Spacing = 16,
  Tabs = 17,
  Bullets = 18,
  Lines = 19,
  DroppedCaps = 41,
};

// A line whose fill is edited becomes a box. False: nothing was changed, and the draft is as it was.
bool EditStyleAttributes(OwnedObject& draft, StyleButton button);

}  // namespace fv
