// The clipart browser beside the page: started when a gallery is first asked for, and called again from then on.
#pragma once

namespace fv {

struct FrameHooks;

// By its place in clipartGalleries(); -1: the browser shows what it showed last. False: it cannot be started, and the
// user knows.
bool openClipart(int gallery = -1);

void connectClipart(FrameHooks& hooks);

}  // namespace fv
