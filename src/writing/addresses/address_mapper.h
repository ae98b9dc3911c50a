// Which column of an imported file goes into which field of a list.
#pragma once

#include <string>
#include <vector>

namespace fv {

struct AddressMapping {
  std::vector<std::string> fields;   // of the list
  std::vector<std::string> columns;  // of the file
  std::vector<int> sources;          // for each field its column, or -1
  std::string importedFile;
  std::string file;  // of the list: first a proposal
};

void registerAddressMapper();
bool mapAddresses(AddressMapping& mapping);  // false: the user gave up

}  // namespace fv
