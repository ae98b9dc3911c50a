// Fields in the texts of the publication that show values of address lists.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "docfile/addresses/address_list.h"

namespace fv {

// What the texts show of the user's list and it does not have, as "<Name>".
std::vector<std::string> fieldsNotInList();

// ---- Of the publication's own lists

void refreshAddressFields();  // after values have changed
// Texts name a field by its place: after fields have moved they follow, and show nothing for one that is gone.
void renumberAddressFields(int list, std::span<const FieldChange> fields);

}  // namespace fv
