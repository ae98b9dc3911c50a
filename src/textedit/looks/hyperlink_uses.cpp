#include "textedit/looks/hyperlink_uses.h"

#include <algorithm>

#include "docfile/doors.h"
#include "docfile/pages/object_walk.h"
#include "model/doors.h"
#include "model/objects/object_lists.h"
#include "model/objects/object_queries.h"
#include "model/pages/master_sides.h"
#include "model/pages/page_table.h"
#include "model/pages/page_visits.h"
#include "model/stories/story_hyperlinks.h"
#include "shared/busy_cursor.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "text/doors.h"
#include "text/stories/story_cursor.h"

namespace fv {

static std::string beginningOf(const StoryLink& link) {
  static constexpr std::size_t Longest = 96;
  std::string letters;
  for (const LinkedWords& words : link) {
    GetPageObjects(words.page);
    PageObject* text = loadedText(words.text);
    if (!text || letters.size() >= Longest) break;
    const TextReading reading(text);
    CursorToWord(*reading, words.first);
    while (reading->cursor.position < words.end && letters.size() < Longest) {
      const StoryWord word = reading->cursor.word;
      const BreakKind ending = breakAt(text->as<TextData>()->words, reading->cursor.position);
      if (!(word & 0x8000) && !IsWordHidden(*reading)) letters += char(plainCharacter(word));
      if (endsLine(ending) && ending != BreakKind::Cut && !letters.empty()) letters += ' ';
      StepCursorForward(*reading);
    }
  }
  while (letters.ends_with(' ')) letters.pop_back();
  return utf8OfLatin(letters) + (letters.size() >= Longest ? "..." : "");
}

static LinkUse useOn(const PageObject& object, std::uint16_t link) {
  return {.link = link,
          .object = object.id,
          .kind = GetObjectKindNameId(const_cast<PageObject*>(&object)),
          .page = GetObjectPage(&object),
          .onMaster = repeatsOnPages(&object),
          .onPasteboard = IsObjectOffPage(&object, OffPage::Pasteboard),
          .place = placeOf(object)};
}

std::vector<LinkUse> linkUses() {
  const BusyScope busy;
  std::vector<LinkUse> uses;
  const auto addUses = [&uses](PageObject& object) {
    const PageLock lock = lockPageOf(&object);
    for (StoryLink& words : object.isText() ? linksBeginningIn(object) : std::vector<StoryLink>()) {
      LinkUse& use = uses.emplace_back(useOn(object, words.front().link));
      use.excerpt = beginningOf(words);
      use.words = std::move(words);
    }
    const HyperlinkRecord* own = FindHyperlink(object.hyperlinkId);
    if (own && own->linkKind != HyperlinkKind::None) uses.push_back(useOn(object, own->id));
  };
  walkObjects(ObjectWalk::Looking, StringId::LookingThroughPages, [&](ObjectChain& objects) {
    for (PageObject& object : objects) {
      if (!IsObjectOffPage(&object, OffPage::Library)) addUses(object);
    }
    return false;
  });
  return uses;
}

}  // namespace fv
