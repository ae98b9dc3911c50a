#include "frame/frame_hooks.h"

#include "shared/session.h"

namespace fv {

FrameHooks& frameHooks() { return session().part<FrameHooks>(); }

}  // namespace fv
