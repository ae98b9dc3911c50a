// Which tool is in the user's hand, and how whatever goes on with it is ended.
#pragma once

#include "model/tool_state.h"

namespace fv {

// Plain, the tool stays until another one is chosen; with Shift held it serves once.
struct ToolChoice {
  enum {
    WhileItStays = 1,   // only when the present tool is one that stays
    StaysNoLonger = 2,  // nothing is chosen, but the present tool goes after its next use
    KeepsItsStay = 4,
  };
};
PageObject* SelectTool(Tool tool, int flags = 0);

// Bars, pointer and status line follow.
void showCurrentTool();

// Makes objects, and gives way to the pointer after a use when it serves only once.
bool isCreationTool(Tool tool);

// Ends whatever runs: a drag, a new object, a value stepped in a bar, the linking of frames. The reason is one of
// these, or the command that comes next. Not 0: something ran.
struct CancelReason {
  enum {
    Drag = 1,
    Linking = 2,
    ByUser = 4,       // who also wants his pointer back
    OtherWindow = 3,  // and whatever else comes first
    Escape = 7,
  };
};
int CancelDrag(int reason);

}  // namespace fv
