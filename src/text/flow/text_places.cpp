#include "text/flow/text_places.h"

#include <algorithm>

#include "model/edit_state.h"
#include "model/frames/text_objects.h"
#include "model/objects/object_lists.h"
#include "model/publication.h"
#include "model/shown_page.h"

namespace fv {

// ---- Texts in memory

StoryPlace placeIn(const PageObject* text, std::int32_t word) {
  return {text->id, text->as<TextData>()->framePageId, word};
}

static PageObject* editedText(const Publication& publication, ObjectId id) {
  PageObject* copy = &publication == openPublication() ? editState().copy.get() : nullptr;
  return id && copy && copy->id == id && copy->isText() ? copy : nullptr;
}

PageObject* loadedText(Publication& publication, ObjectId id) {
  if (PageObject* edited = editedText(publication, id)) return edited;
  if (const ObjectList* shown = shownList(); shown && shown->publication == &publication) {
    PageObject* text = shown->objects.find(id);
    if (text && text->isText()) return text;
  }
  if (PageObject* text = publication.overflowTexts.find(id)) return text;
  for (Page& page : publication.pages.slots) {
    PageObject* text = page.list ? page.list->objects.find(id) : nullptr;
    if (text) return text;
  }
  return nullptr;
}

// On the page of its frame first: a long story has too many texts to look through all of them for each.
PageObject* loadedText(Publication& publication, const StoryPlace& place) {
  if (PageObject* edited = editedText(publication, place.text)) return edited;
  const FramePage* frame = publication.frames.at(place.frame);
  const Page* page = frame ? publication.pages.at(frame->pageSlot) : nullptr;
  PageObject* text = page && page->list ? page->list->objects.find(place.text) : nullptr;
  return text ? text : loadedText(publication, place.text);
}

TextPlace findPlace(Publication& publication, const StoryPlace& place) {
  PageObject* text = loadedText(publication, place);
  if (!text && FirstFrameOnPage(publication, place.frame, FirstFrameFlags::First)) {
    text = loadedText(publication, place.text);  // its page was not in memory
  }
  if (!text || !text->isText()) return {};
  return {text, std::min(place.word, text->as<TextData>()->words.size() - 1)};
}

// ---- Tracked places

namespace {

struct TrackedPlaces {
  struct Place : StoryPlace {
    TrackedPosition position;
  };
  std::vector<Place> places;
  int next = 1;
};
std::vector<TrackedPlaces::Place>& placesAround(const PageObject& text) {
  return partsOf(&text).part<TrackedPlaces>().places;
}

void settle(StoryPlace& tracked, const PageObject& text, std::int32_t word) { tracked = placeIn(&text, word); }

}  // namespace

TrackedPosition TrackPosition(Publication& publication, const StoryPlace& place) {
  if (!place.text) return TrackedPosition(0);
  TrackedPlaces& tracked = publication.parts.part<TrackedPlaces>();
  const TrackedPosition position{tracked.next++};
  tracked.places.push_back({place, position});
  return position;
}

TrackedPosition TrackPosition(const PageObject* text, std::int32_t word) {
  return text && text->isText() ? TrackPosition(*publicationOf(text), placeIn(text, word)) : TrackedPosition(0);
}

StoryPlace trackedPlace(Publication& publication, TrackedPosition position) {
  const std::vector<TrackedPlaces::Place>& places = publication.parts.part<TrackedPlaces>().places;
  const auto found = std::ranges::find(places, position, &TrackedPlaces::Place::position);
  if (found == places.end()) return {};
  // A text that went to another frame as a whole took its places along.
  const PageObject* text = loadedText(publication, *found);
  return text ? placeIn(text, found->word) : StoryPlace(*found);
}

TextPlace PositionOf(Publication& publication, TrackedPosition position) {
  return findPlace(publication, trackedPlace(publication, position));
}

void forgetPosition(Publication& publication, TrackedPosition position) {
  std::erase_if(publication.parts.part<TrackedPlaces>().places,
                [=](const auto& tracked) { return tracked.position == position; });
}

void moveTrackedPlaces(const PageObject& text, std::int32_t place, int removed, int inserted) {
  for (TrackedPlaces::Place& tracked : placesAround(text)) {
    if (tracked.text != text.id || tracked.word < place || (tracked.word == place && removed == 0)) continue;
    tracked.word = std::max(tracked.word - removed, place) + inserted;
  }
}

PositionWords positionsFrom(const PageObject& text, std::int32_t word) {
  PositionWords positions;
  for (const TrackedPlaces::Place& tracked : placesAround(text)) {
    if (tracked.text == text.id && tracked.word >= word) positions.emplace_back(tracked.position, tracked.word);
  }
  return positions;
}

void setPositions(const PageObject& text, const PositionWords& positions) {
  for (const auto& [position, word] : positions) {
    for (TrackedPlaces::Place& tracked : placesAround(text)) {
      if (tracked.position == position) settle(tracked, text, word);
    }
  }
}

void takePositions(const PageObject& text, const PageObject& next, std::int32_t from, int moved) {
  for (TrackedPlaces::Place& tracked : placesAround(text)) {
    if (tracked.text == next.id) settle(tracked, text, std::max(tracked.word, from) + moved);
  }
}

}  // namespace fv
