#pragma once

namespace fv {

void registerObjectDefaults();

}  // namespace fv
