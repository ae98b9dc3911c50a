// The index: each entry that marks in the texts name, with the pages on which they stand.
#pragma once

#include "writing/lists/generated_lists.h"

namespace fv {

std::vector<ListEntry> indexEntries();  // what it would hold, without its title

// Of all marks in the publication, and of those that its list has from before.
std::vector<std::string> indexMarkTexts();

// Sorted without regard to case and accents. Nothing changes unless it is built.
ListResult BuildIndex(const ListChoices& choices);

}  // namespace fv
