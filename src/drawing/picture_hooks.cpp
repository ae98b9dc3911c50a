#include "drawing/picture_hooks.h"

#include "shared/session.h"

namespace fv {

DrawingHooks& drawingHooks() { return session().part<DrawingHooks>(); }
void SetDrawingHooks(DrawingHooks hooks) { drawingHooks() = std::move(hooks); }

}  // namespace fv
