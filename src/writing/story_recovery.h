// What is written in the open story editor survives a crash: at each autosave it goes into a file beside the working
// file of the publication.
#pragma once

#include <optional>
#include <string>

#include "model/objects.h"
#include "model/page_numbers.h"

namespace fv {

struct SavedStory {
  PageNumber page;
  ObjectId text;      // whose story it is; none: a new one
  std::string state;  // as the editor gave it
};

bool saveStory(const SavedStory& story);
std::optional<SavedStory> findSavedStory();
void removeSavedStory();

}  // namespace fv
