// Places in stories that outlive what happens to their text: it may go to another text object, or leave memory with its
// page.
#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "model/types.h"

namespace fv {

struct PageObject;
struct Publication;

struct TextPlace {
  PageObject* text = nullptr;  // none when the text is gone
  std::int32_t word = 0;
};
// The same while its page may be out of memory.
struct StoryPlace {
  ObjectId text;
  FramePageId frame;
  std::int32_t word = 0;
};
StoryPlace placeIn(const PageObject* text, std::int32_t word);
TextPlace findPlace(Publication& publication, const StoryPlace& place);  // its page is read when it has to be
// On whatever page, or overflow; the working copy of the edited one. None when its page is not in memory.
PageObject* loadedText(Publication& publication, ObjectId id);
PageObject* loadedText(Publication& publication, const StoryPlace& place);

// These stay with their word, whatever text object it goes to. A removed word gives the next one that stayed.
enum class TrackedPosition : int {};
TrackedPosition TrackPosition(Publication& publication, const StoryPlace& place);
TrackedPosition TrackPosition(const PageObject* text, std::int32_t word);
StoryPlace trackedPlace(Publication& publication, TrackedPosition position);
TextPlace PositionOf(Publication& publication, TrackedPosition position);
void forgetPosition(Publication& publication, TrackedPosition position);

// ---- For those who move words

// Words of a text were removed and inserted.
void moveTrackedPlaces(const PageObject& text, std::int32_t place, int removed, int inserted);
// All from a word on; and these at their words in another text.
using PositionWords = std::vector<std::pair<TrackedPosition, std::int32_t>>;
PositionWords positionsFrom(const PageObject& text, std::int32_t word);
void setPositions(const PageObject& text, const PositionWords& positions);
// The words of the next text object, from one on, stand in this one now, so many words further on.
void takePositions(const PageObject& text, const PageObject& next, std::int32_t from, int moved);

}  // namespace fv
