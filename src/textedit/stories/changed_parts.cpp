#include "textedit/stories/changed_parts.h"

#include <algorithm>
#include <map>
#include <optional>
#include <set>
#include <vector>

#include "model/doors.h"
#include "model/frames/text_objects.h"
#include "model/objects/object_queries.h"
#include "model/stories/story_hyperlinks.h"
#include "text/doors.h"
#include "text/flow/page_fields.h"
#include "text/flow/reflow_queue.h"
#include "text/flow/story_flow.h"
#include "text/flow/text_parts.h"
#include "text/flow/whole_blocks.h"
#include "text/stories/attribute_changes.h"
#include "text/stories/letter_scan.h"
#include "text/stories/story_cursor.h"
#include "text/stories/story_writing.h"
#include "text/stories/text_attributes.h"
#include "textedit/edit_step.h"

namespace fv {

namespace {

using Words = std::span<const StoryWord>;

const StoryWords& wordsOf(const PageObject* text) { return text->as<TextData>()->words; }

// ---- Items: a letter, a code with its arguments, a field with its text

int wordsOfItem(const StoryWord* word) {
  return itemLength(*word) + (isCode(*word, StoryCode::Field) && codeArguments(*word) > 0 ? word[1] : 0);
}

// Composition marks letters.
bool sameLetter(StoryWord a, StoryWord b) {
  const auto own = [](StoryWord word) {
    const HyphenMark mark = isLetterWord(word) ? hyphenMark(word) : HyphenMark::None;
    return mark == HyphenMark::Automatic ? HyphenMark::None : mark;
  };
  return textCharacter(a) == textCharacter(b) && own(a) == own(b);
}

// The text of a field is filled in later.
bool sameItem(Words a, Words b) {
  if (!(a[0] & 0x8000) && !(b[0] & 0x8000)) return a[0] == b[0] || sameLetter(a[0], b[0]);
  if (a[0] != b[0]) return false;
  const std::size_t size = std::size_t(itemLength(a[0]));
  if (a.size() < size || b.size() < size) return false;
  const std::size_t first = isCode(a[0], StoryCode::Field) ? 2 : 1;
  return first >= size || std::equal(a.begin() + first, a.begin() + size, b.begin() + first);
}

std::vector<std::size_t> itemsOf(Words words) {
  std::vector<std::size_t> items;
  for (std::size_t i = 0; i < words.size(); i += std::size_t(wordsOfItem(&words[i]))) items.push_back(i);
  items.push_back(words.size());
  return items;
}

struct Difference {
  std::size_t place = 0, removed = 0;
  std::vector<StoryWord> inserted;
};
Difference difference(Words before, Words now) {
  const std::vector<std::size_t> old = itemsOf(before), other = itemsOf(now);
  const std::size_t oldCount = old.size() - 1, count = other.size() - 1, most = std::min(oldCount, count);
  const auto same = [&](std::size_t a, std::size_t b) {
    return sameItem(before.subspan(old[a]), now.subspan(other[b]));
  };
  std::size_t first = 0, last = 0;
  while (first < most && same(first, first)) ++first;
  while (last < most - first && same(oldCount - 1 - last, count - 1 - last)) ++last;
  return {old[first],
          old[oldCount - last] - old[first],
          {now.begin() + std::ptrdiff_t(other[first]), now.begin() + std::ptrdiff_t(other[count - last])}};
}

// ---- Parts

// Where the words begin that are the block's own: codes in front of them only repeat what is in force.
std::int32_t ownStart(const PageObject* part) {
  if (!continuesBlock(part)) return 0;
  const StoryWords& words = wordsOf(part);
  const std::int32_t last = words.size() - 1;
  std::int32_t i = std::min(leadingEnd(words) + 1, last);
  while (i < last && words[i] & 0x8000 && breakAt(words, i) == BreakKind() && !isCode(words[i], StoryCode::Field)) {
    i += itemLength(words[i]);
  }
  if (continuesParagraph(part) && breakAt(words, i) == BreakKind::ParagraphStart) i += itemLength(words[i]);
  return i;
}

bool isOwnEnd(const StoryWords& words, std::int32_t i) {
  return i >= words.size() - 1 || breakAt(words, i) == BreakKind::Cut;
}

struct Extent {
  std::int32_t end = 0;     // in the part
  std::int32_t last = 0;    // its last item
  std::size_t without = 0;  // words up to there, without the text of fields
};
Extent ownExtent(const PageObject* part) {
  const StoryWords& words = wordsOf(part);
  Extent extent;
  std::int32_t i = ownStart(part);
  for (std::int32_t next = i; !isOwnEnd(words, i); i = next) {
    next = behindLetters(words.data(), i, words.size() - 1);
    extent.last = next > i ? next - 1 : i;
    extent.without += std::size_t(next > i ? next - i : itemLength(words[i]));
    if (next == i) next += wordsOfItem(words.data() + i);
  }
  extent.end = i;
  return extent;
}

// How far the part goes like the words from a place on.
struct Match {
  std::int32_t part = 0;
  std::size_t words = 0;
  bool whole = false;
};
Match match(const PageObject* part, Words now, std::size_t at) {
  const StoryWords& words = wordsOf(part);
  const Words old(words.data(), std::size_t(words.size()));
  Match match{ownStart(part), at};
  while (!(match.whole = isOwnEnd(words, match.part)) && match.words < now.size() &&
         sameItem(old.subspan(std::size_t(match.part)), now.subspan(match.words))) {
    match.part += wordsOfItem(&old[std::size_t(match.part)]);
    match.words += std::size_t(itemLength(now[match.words]));
  }
  return match;
}

// The parts that differ, and the words that belong to them.
struct ChangedRange {
  std::size_t firstPart = 0, lastPart = 0;
  std::size_t start = 0, end = 0;
};
std::optional<ChangedRange> changedRange(const std::vector<PageObject*>& parts, Words now) {
  const std::size_t all = now.size() - 1;  // the last one ends the story
  std::vector<std::size_t> starts{0};
  Match differs;
  while (starts.size() <= parts.size() && (differs = match(parts[starts.size() - 1], now, starts.back())).whole) {
    starts.push_back(differs.words);
  }
  if (starts.size() > parts.size() && starts.back() == all) return std::nullopt;
  if (starts.size() > parts.size()) starts.pop_back();
  // What touches the seam of two parts is changed in both.
  if (starts.size() > 1 && differs.part == ownStart(parts[starts.size() - 1])) starts.pop_back();

  ChangedRange range{starts.size() - 1, parts.size() - 1, starts.back(), all};
  while (range.lastPart > range.firstPart) {
    const std::size_t length = ownExtent(parts[range.lastPart]).without;
    if (range.end < range.start + length) break;
    const Match same = match(parts[range.lastPart], now, range.end - length);
    if (!same.whole || same.words != range.end) break;
    range.end -= length;
    --range.lastPart;
  }
  const StoryWord last = wordsOf(parts[range.lastPart])[ownExtent(parts[range.lastPart]).last];
  const StoryWord lastNow = now[range.end - 1];
  if (range.lastPart + 1 < parts.size() && (last & 0x8000 || lastNow & 0x8000 || !sameLetter(last, lastNow))) {
    range.end += ownExtent(parts[++range.lastPart]).without;
  }
  std::size_t item = range.start;
  while (item < range.end) item += std::size_t(itemLength(now[item]));
  if (item == range.end) return range;
  return ChangedRange{range.firstPart, parts.size() - 1, range.start, all};  // arguments of a code looked like letters
}

// The last code of each kind, as which it stays in force; all tab stops.
std::map<StoryCode, std::vector<StoryWord>> codesIn(std::initializer_list<Words> texts) {
  std::map<StoryCode, std::vector<StoryWord>> codes;
  for (const Words words : texts) {
    for (std::size_t i = 0; i < words.size(); i += std::size_t(wordsOfItem(&words[i]))) {
      const StoryCode code = isCodeWord(words[i]) ? codeOf(words[i]) : StoryCode::Null;
      if (!storyCodeInfo(code).attribute && code != StoryCode::TabStop) continue;
      if (code != StoryCode::TabStop) codes[code].clear();
      const Words values = words.subspan(i + 1, std::size_t(itemLength(words[i]) - 1));
      codes[code].insert(codes[code].end(), values.begin(), values.end());
    }
  }
  return codes;
}

// Further parts begin with codes that repeat what is in force.
bool endsWithOtherCodes(Words before, const Difference& change) {
  const Words front = before.first(change.place), behind = before.subspan(change.place + change.removed);
  auto old = codesIn({before}), now = codesIn({front, change.inserted, behind});
  const auto differs = [](auto& from, const auto& to) {
    return std::ranges::any_of(to, [&](const auto& each) {
      const auto& [code, values] = each;
      if (const auto known = from.find(code); known != from.end()) return known->second != values;
      const CodeArguments usual = attributeArguments(defaultText().attributes, code);
      return !std::equal(values.begin(), values.end(), usual.words.begin(), usual.words.begin() + usual.count);
    });
  };
  return differs(old, now) || differs(now, old);
}

}  // namespace

void ownLinks(std::span<StoryWord> words, const StoryWords& before) {
  std::set<StoryWord> own;
  const auto isLink = [](StoryWord code, StoryWord id) {
    return isCode(code, StoryCode::Hyperlink) && id != TextAttributes::NoHyperlink;
  };
  for (std::int32_t i = 0; i + 1 < before.size(); i += itemLength(before[i])) {
    if (isLink(before[i], before[i + 1])) own.insert(before[i + 1]);
  }
  for (std::size_t i = 0; i + 1 < words.size(); i += std::size_t(itemLength(words[i]))) {
    if (!isLink(words[i], words[i + 1]) || own.contains(words[i + 1])) continue;
    const int copy = DuplicateHyperlink(words[i + 1]);
    if (copy >= 0) words[i + 1] = StoryWord(copy);
  }
}

bool changeParts(PageObject* head, Words words) {
  std::optional<StoryFlow> story;  // keeps its pages in memory
  if (const FramePageId frame = head->as<TextData>()->framePageId; framePage(frame)) story.emplace(frame);
  std::vector<PageObject*> parts{head};
  if (story) {
    const std::vector<PageObject*> texts = story->texts();
    auto next = std::ranges::find(texts, head);
    while (next != texts.end() && ++next != texts.end() && continuesBlock(*next)) parts.push_back(*next);
  }
  const std::optional<ChangedRange> range = changedRange(parts, words);
  if (!range) return true;

  PageObject* part = parts[range->firstPart];
  EditStep::touchPage(listOf(part));
  for (std::size_t i = range->firstPart; i < range->lastPart; ++i) {
    if (!joinNextPart(part)) return false;
  }
  const std::int32_t start = ownStart(part), end = ownExtent(part).end;
  Difference change = difference(Words(wordsOf(part).data() + start, std::size_t(end - start)),
                                 words.subspan(range->start, range->end - range->start));
  if (change.removed == 0 && change.inserted.empty()) return true;
  change.place += std::size_t(start);
  const std::int32_t place = std::int32_t(change.place);
  if (place <= leadingEnd(wordsOf(part))) return false;
  const bool isLast = range->lastPart + 1 == parts.size();
  if (!isLast && endsWithOtherCodes({wordsOf(part).data(), std::size_t(end)}, change)) return false;
  if (wordsOf(part).size() + int(change.inserted.size()) - int(change.removed) > StoryWords::MaxWords) return false;
  ownLinks(change.inserted, wordsOf(part));
  {
    const TextReading writing(part);
    CursorToWord(*writing, place);
    if (change.removed > 0) RemoveStoryWords(*writing, place, int(change.removed));
    if (!change.inserted.empty()) PutStoryWords(*writing, change.inserted);
  }
  refreshFields(*part, AllFields);
  QueueFrameReflow(part, place);
  return true;
}

}  // namespace fv
