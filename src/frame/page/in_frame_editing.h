// A value that is stepped or typed in a bar shows at the object at once, and is taken over or given up later.
#pragma once

namespace fv {

bool IsInFrameEditActive();

enum class InFrameEnd { Deactivated = 10, Discarded = 16, Command = 273, Press = 513 };
// Every end but Discarded takes the values over. False when nothing was waiting.
bool EndInFrameEditMode(InFrameEnd reason);

// Before keys go to the text: letters that are typed again and again into a bar's value end there.
void endSelectionTyping();

}  // namespace fv
