#pragma once

namespace fv {

void registerFieldManagement();

}  // namespace fv
