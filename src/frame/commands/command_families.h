// The commands of the menus by subject; each call adds its handlers to the table.
#pragma once

#include <functional>
#include <optional>

#include "model/objects/objects.h"

namespace fv {

void addFileCommands();
void addEditCommands();
void addViewCommands();
void addDisplayCommands();
void addZoomCommands();
void addPageCommands();
void addPageSizeCommands();
void addToolsCommands();
void addInsertCommands();
void addHelpCommands();
void addArrangeCommands();
void addAttributeCommands();
void addTextCommands();
void addStyleCommands();

// Its lines, its fill, its letters or its pictures, in one step; what was clear becomes solid.
void colorSelection(ObjectKindCode target, ColorValue color);
void shadeSelection(ObjectKindCode target, int shade);  // in percent
// A swatch changes shapes inside and on their outline, which stays when it clears them, and each member of a group in
// its own way but for frames. Calls change(target) for one after the other, in one step.
void changeAsSwatch(ObjectKindCode kind, bool clears, const std::function<void(ObjectKindCode target)>& change);
// The entry with which Edit Colors begins, while a swatch opens it; none: that of the selection.
std::optional<int>& colorToEdit();

// Ticks of the items that open the dialog with the same choice.
bool showsColor(int command, ObjectKindCode target);
bool hasPaper(int command);
bool hasManyColumnGuides();
bool hasManyFrameColumns();

// Also a percentage. The menu item of the zoom carries the tick.
void HandleZoomCommand(int commandOrPercent);
// Both do nothing while the window is as always. Escape asks for them.
void EndPrintPreview();
void EndCleanUpView();

}  // namespace fv
