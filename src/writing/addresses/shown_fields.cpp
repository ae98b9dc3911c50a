#include "writing/addresses/shown_fields.h"

#include <algorithm>

#include "docfile/addresses/address_columns.h"
#include "docfile/doors.h"
#include "docfile/pages/object_walk.h"
#include "model/pages/master_sides.h"
#include "shared/string_ids.h"
#include "text/doors.h"
#include "text/flow/page_fields.h"
#include "text/flow/reflow_queue.h"
#include "text/stories/story_codes.h"
#include "textedit/edit_step.h"

namespace fv {

template <class Use>
static void forEachText(ObjectWalk purpose, Use use) {
  walkObjects(purpose, StringId::LookingThroughPages, [&](ObjectChain& objects) {
    for (PageObject& object : objects) {
      if (object.isText()) use(object);
    }
    return false;
  });
}

std::vector<std::string> fieldsNotInList() {
  std::vector<std::string> names;
  forEachText(ObjectWalk::Looking, [&names](PageObject& text) {
    if (IsObjectOffPage(&text, OffPage::Pasteboard)) return;
    const StoryWords& words = text.as<TextData>()->words;
    forEachStoryCode(words, [&](StoryCode code, int place) {
      constexpr int Arguments = 3;
      if (code != StoryCode::Field || codeArguments(words[place - 1]) != Arguments) return;
      const std::string* name = lostColumn(std::int16_t(words[place + 1]), fieldNumber(words, place - 1));
      if (name && std::ranges::find(names, *name) == names.end()) names.push_back(*name);
    });
  });
  return names;
}

void refreshAddressFields() {
  forEachText(ObjectWalk::Changing, [](PageObject& text) { refreshFields(text, AllFields); });
  RunPendingReflow(ViewUpdate::Later);
}

void renumberAddressFields(int number, std::span<const FieldChange> fields) {
  constexpr StoryWord Gone = 0x7FFF;
  const auto placeOf = [&](StoryWord before) {
    const auto field = std::ranges::find(fields, std::optional<std::size_t>(before), &FieldChange::before);
    return field == fields.end() ? Gone : StoryWord(field - fields.begin());
  };
  EditStep step(StringId::UndoTextRegionChange);
  forEachText(ObjectWalk::Changing, [&](PageObject& text) {
    std::vector<std::pair<int, StoryWord>> changes;
    StoryWords& words = text.as<TextData>()->words;
    forEachStoryCode(words, [&](StoryCode code, int place) {
      constexpr int Arguments = 3;
      if (code != StoryCode::Field || codeArguments(words[place - 1]) != Arguments) return;
      const StoryWord before = words[place + 2], now = placeOf(before);
      if (std::int16_t(words[place + 1]) == number && now != before) changes.emplace_back(place + 2, now);
    });
    if (changes.empty()) return;
    step.touch(text);
    for (const auto& [place, field] : changes) words.set(place, field);
    refreshFields(text, AllFields);
  });
}

}  // namespace fv
