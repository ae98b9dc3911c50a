#pragma once

namespace fv {

void registerUpdateStyle();

}  // namespace fv
