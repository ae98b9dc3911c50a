#include "frame/main_loop.h"

#include "frame/message_filter.h"
#include "frame/page_view.h"
#include "shared/event_waits.h"

namespace fv {

int RunMessageLoop() {
  setEventFilter(FilterEvent);
  setIdleWork(RunIdleSlice);
  const int code = runEventLoop();
  setIdleWork({});
  setEventFilter({});
  return code;
}

void QuitMessageLoop(int code) { quitEventLoop(code); }

bool RunIdleSlice() {
  bool more = runDeferredAction();
  more |= paintPageViewSlice();
  return more;
}

}  // namespace fv
