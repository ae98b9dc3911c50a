// Which object a press means.
#pragma once

#include "model/edit_state.h"

namespace fv {

enum class PressCode { None = 0, Single = 1, IntoContents = 2, KeepsSelection = 5 };

struct Press {
  bool doubleClick = false;
  bool control = false;
  bool shift = false;  // adds to the selection or takes out of it
  bool right = false;
};
// Serves the Pointer, Text, Rotate and Crop tools at the current point: selects, or enters the contents.
void ClickWithTool(const Press& press);

// The topmost object under the pointer that the tool can act on; below the selected one on wish. Nothing is selected.
enum class PickFrom { Top, BelowSelection };
PageObject* PickObjectAtPointer(Tool tool, PickFrom from = PickFrom::Top);

// Whether it shows, belongs to the page that is edited, and the tool has a use for it. For a turn or crop the object's
// own nature counts too.
enum class ToolUse { Picking, Dragging };
bool CanToolActOnObject(const PageObject* object, Tool tool, ToolUse use);

bool isOnSelection(Point point);  // the selected object with the margin of its handles

}  // namespace fv
