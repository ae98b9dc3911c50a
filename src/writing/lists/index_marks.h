// Marks for the index: text that stands hidden behind a word and names its entry.
#pragma once

#include <span>
#include <string>
#include <vector>

namespace fv {

// Texts of marks that the publication knows, for those who write further ones.
std::vector<std::string> knownIndexEntries();
void StoreIndexEntries(std::span<const std::string> entries);

void registerIndexMarks();  // the dialog that makes them

}  // namespace fv
