#pragma once

namespace fv {

void registerAddressEditing();

// The list of that number, address by address. Whether something in it is different then.
bool editAddressList(int list);

}  // namespace fv
