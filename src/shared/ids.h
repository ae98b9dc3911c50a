// Every number of the program by its name. The enums come from the tables in resources/; a header that only passes an
// id on declares it (`enum class StringId : int;`) and is not built anew when an id is added.
#pragma once

#include "shared/command_ids.h"
#include "shared/dialog_ids.h"
#include "shared/error_codes.h"
#include "shared/string_ids.h"

namespace fv {

// The number behind a name, for settings, records and ranges.
template <class Id>
constexpr int numberOf(Id id) {
  return static_cast<int>(id);
}

}  // namespace fv
