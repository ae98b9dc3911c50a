#pragma once

namespace fv {

void registerCleanUp();

}  // namespace fv
