// What is written in the open story editor survives a crash: at each autosave it goes into a file beside the working
// file of the publication.
#pragma once

#include <optional>
#include <string>

#include "model/objects/objects.h"
#include "model/pages/page_numbers.h"

namespace fv {

enum class StoryKind { FreeText = 6106, Story = 6107 };  // the commands that open the editor for them

struct SavedStory {
  PageNumber page;
  ObjectId object;  // whose text it is, or the frame that it is for; none: a new one without a place
  StoryKind kind = StoryKind::FreeText;
  std::string state;  // as the editor gave it
};

bool saveStory(const SavedStory& story);
std::optional<SavedStory> findSavedStory();
void removeSavedStory();

}  // namespace fv
