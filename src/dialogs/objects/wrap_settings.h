// Wrap Settings: how text flows around the selected object.
#pragma once

namespace fv {

void registerWrapSettings();

}  // namespace fv
