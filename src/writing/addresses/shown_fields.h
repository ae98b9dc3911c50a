// Fields in the texts of the publication that show values of its own address lists.
#pragma once

#include <span>

#include "docfile/addresses/address_list.h"

namespace fv {

void refreshAddressFields();  // after values have changed
// Texts name a field by its place: after fields have moved they follow, and show nothing for one that is gone.
void renumberAddressFields(int list, std::span<const FieldChange> fields);

}  // namespace fv
