#pragma once

namespace fv {

void registerFrameDefaults();

}  // namespace fv
