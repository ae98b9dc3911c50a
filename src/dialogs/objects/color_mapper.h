#pragma once

namespace fv {

void registerColorMapper();

}  // namespace fv
