#include "textedit/looks/story_links.h"

#include <algorithm>
#include <functional>

#include "drawing/view/invalidation.h"
#include "model/doors.h"
#include "model/objects/object_kinds.h"
#include "model/pages/page_table.h"
#include "model/pages/page_visits.h"
#include "model/stories/story_hyperlinks.h"
#include "text/doors.h"
#include "text/flow/frame_text_walks.h"
#include "text/flow/reflow_queue.h"
#include "text/flow/whole_blocks.h"
#include "text/stories/range_attributes.h"
#include "text/stories/story_cursor.h"
#include "textedit/caret/caret_editing.h"
#include "textedit/caret/story_selection.h"
#include "textedit/edit_step.h"
#include "textedit/looks/selection_attributes.h"

namespace fv {

// ---- Where they are

namespace {
struct Stretch : LinkedWords {
  bool beginsText = false;  // no letter stands before it
  bool endsText = false;
  bool behindOther = false;  // no letter between it and the link before
};
}  // namespace

static bool isLinkCode(const StoryWords& words, std::int32_t place) {
  return isCode(words[place], StoryCode::Hyperlink) && codeArguments(words[place]) > 0;
}

static std::vector<Stretch> stretchesIn(const PageObject& text) {
  std::vector<Stretch> found;
  if (GetStoryHyperlinkIds(&text).empty()) return found;
  const StoryWords& words = text.as<TextData>()->words;
  const std::int32_t end = words.size() - 1;
  const PageNumber page = GetObjectPage(&text);
  Stretch now;  // since the last code; without a link too
  bool lettersBefore = false, letters = false, linkBefore = false;
  const auto close = [&](std::int32_t place) {
    if (!letters) return;
    now.end = place;
    now.beginsText = !lettersBefore;
    now.behindOther = linkBefore;
    linkBefore = now.link != 0;
    if (linkBefore) found.push_back(now);
    lettersBefore = true;
  };
  for (std::int32_t i = 0; i < end; i += itemLength(words[i])) {
    letters |= !(words[i] & 0x8000) || isCode(words[i], StoryCode::Field);
    if (!isLinkCode(words, i)) continue;
    const std::uint16_t link = words[i + 1] == TextAttributes::NoHyperlink ? 0 : words[i + 1];
    if (link == now.link) continue;
    close(i);
    now = {{.text = text.id, .page = page, .first = i, .link = link}};
    letters = false;
  }
  close(end);
  if (linkBefore) found.back().endsText = true;
  return found;
}

static bool goesOn(const std::vector<Stretch>& before, const std::vector<Stretch>& behind) {
  return !before.empty() && !behind.empty() && before.back().endsText && behind.front().beginsText &&
         leadAlike(before.back().link, behind.front().link);
}

// The text before, when the first link of this one began there.
static PageObject* linkedBefore(PageObject& text, const std::vector<Stretch>& stretches) {
  if (stretches.empty() || !stretches.front().beginsText) return nullptr;
  const PageLock lock = lockPageOf(&text);
  PageObject* before = textBefore(&text);
  return before && goesOn(stretchesIn(*before), stretches) ? before : nullptr;
}

// Takes those that belong to one link with the first; gives the first of the next link.
static std::size_t takeLink(const std::vector<Stretch>& stretches, std::size_t first, StoryLink& link) {
  std::size_t i = first;
  do link.push_back(stretches[i++]);
  while (i < stretches.size() && stretches[i].behindOther && leadAlike(stretches[i].link, stretches[i - 1].link));
  return i;
}

std::vector<StoryLink> linksBeginningIn(PageObject& text) {
  std::vector<StoryLink> links;
  std::vector<Stretch> stretches = stretchesIn(text);
  StoryLink begunBefore;
  std::size_t next = linkedBefore(text, stretches) ? takeLink(stretches, 0, begunBefore) : 0;
  while (next < stretches.size()) next = takeLink(stretches, next, links.emplace_back());
  const PageLock lock = lockPageOf(&text);
  for (PageObject* other = &text; !links.empty() && stretches.back().endsText;) {
    const PageLock otherLock = lockPageOf(other);
    other = textBehind(other);
    std::vector<Stretch> further = other ? stretchesIn(*other) : std::vector<Stretch>();
    if (!goesOn(stretches, further)) break;
    if (takeLink(further, 0, links.back()) < further.size()) break;
    stretches = std::move(further);
  }
  return links;
}

// ---- The selected one

static StoryLink wholeLink(PageObject* text, const Stretch& touched) {
  const auto isTouched = [&](const LinkedWords& words) {
    return words.text == touched.text && words.first == touched.first;
  };
  for (PageObject* start = text; start; start = linkedBefore(*start, stretchesIn(*start))) {
    for (StoryLink& link : linksBeginningIn(*start)) {
      if (std::ranges::any_of(link, isTouched)) return std::move(link);
    }
  }
  return {};
}

static StoryLink touchedIn(const TextState& state) {
  const TextData& data = *state.text;
  const std::int32_t from = caretWord(data, state.selectionStart), to = caretWord(data, state.selectionEnd);
  for (const Stretch& each : stretchesIn(*state.object)) {
    const std::int32_t first = caretWord(data, each.first), end = caretWord(data, each.end);
    const bool touched =
        state.editing == TextEditing::Selection ? first < to && end > from : first <= from && end >= from;
    if (touched) return wholeLink(state.object, each);
  }
  return {};
}

StoryLink FindTextHyperlink() {
  StoryLink link;
  if (hasTextSelection()) {
    forEachSelectedText([&](TextState& state) {
      if (link.empty()) link = touchedIn(state);
    });
  } else if (hasTextCaret()) {
    link = touchedIn(currentTextState());
  } else {
    for (PageObject* text : selectedTexts()) {
      const std::vector<Stretch> stretches = stretchesIn(*text);
      if (link.empty() && !stretches.empty()) link = wholeLink(text, stretches.front());
    }
  }
  selectLink(link);
  return link;
}

void selectLink(const StoryLink& link) {
  const auto isShown = [](const LinkedWords& words) { return words.page == shownPage().number; };
  const auto shown = std::ranges::find_if(link, isShown);
  PageObject* text = shown == link.end() ? nullptr : loadedText(shown->text);
  if (!text || (text != editedText() && !EnterTextAtWord(text, shown->first))) return;
  const auto placeOf = [](const LinkedWords& words, std::int32_t word) {
    const PageObject* part = loadedText(words.text);
    return part ? placeIn(part, word) : StoryPlace();
  };
  selectStory({placeOf(link.front(), link.front().first), placeOf(link.back(), link.back().end)}, text);
}

// ---- Changes

// A link changes only how letters look, but the codes at a column's end have to follow.
static void placeAgain(PageObject* text) {
  DiscardObjectCache(text);
  InvalidateObject(text);
  if (isDivided(text)) QueueReflowIfAuto(text);
}

static bool hasLetters(TextState& state) {
  bool found = false;
  forEachLook(state, [&found](const TextAttributes&) { return !(found = true); });
  return found;
}

bool LinkSelectedText(EditStep& step, const HyperlinkRecord& link) {
  bool linked = false, refused = false;
  const auto give = [&](TextState& state) {
    if (refused || !hasLetters(state)) return;
    step.touch(*state.object);
    const int id = AddHyperlink(link);
    const StoryWord argument = StoryWord(id);
    linked = id > 0 && setRangeAttribute(state, StoryCode::Hyperlink, {&argument, 1});
    refused = !linked;
    placeAgain(state.object);
  };
  if (hasTextSelection()) {
    forEachSelectedText(give);
  } else {
    for (PageObject* text : selectedTexts()) give(*TextReading(text));
  }
  return linked;
}

static void unlink(TextState& state, const LinkedWords& words) {
  if (words.first < state.textStart.position) {
    const std::vector<std::uint16_t> before = GetStoryHyperlinkIds(state.object);
    removeLeadingCode(state, StoryCode::Hyperlink);
    return dropUnusedLinks(before, state.object);
  }
  static constexpr StoryWord None = TextAttributes::NoHyperlink;
  state.editing = TextEditing::Selection;
  state.selectionStart = words.first;
  state.selectionEnd = words.end;
  setRangeAttribute(state, StoryCode::Hyperlink, {&None, 1});
}

void UnlinkText(EditStep& step, StoryLink words) {
  std::ranges::sort(words, std::greater(), &LinkedWords::first);  // so the places of the others hold
  for (const LinkedWords& each : words) {
    GetPageObjects(each.page);
    PageObject* text = loadedText(each.text);
    if (!text || !text->isText()) continue;
    const PageLock lock = lockPageOf(text);
    step.touch(*text);
    unlink(*TextReading(text), each);
    placeAgain(text);
  }
}

}  // namespace fv
