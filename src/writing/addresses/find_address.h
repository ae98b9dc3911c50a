#pragma once

namespace fv {

void registerFindAddress();

}  // namespace fv
