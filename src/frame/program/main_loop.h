// The loop that the program lives in, and the work between two events.
#pragma once

namespace fv {

int RunMessageLoop();  // its exit code
void QuitMessageLoop(int code);

// One piece of the work for idle moments: the deferred action, a due autosave or tip, a part of the page's paint. True
// when more of it is left.
bool RunIdleSlice();

}  // namespace fv
