// Areas of a dialog that the Tab key reaches like its controls.
#pragma once

namespace fv {

class Canvas;

void setTabStop(const Canvas& canvas, bool stop);

}  // namespace fv
