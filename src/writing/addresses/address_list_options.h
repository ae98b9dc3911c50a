#pragma once

namespace fv {

void registerAddressListOptions();

}  // namespace fv
