#include "model/stories/story_hyperlinks.h"

#include "model/objects/object_lists.h"
#include "model/publication.h"

#include <algorithm>
#include <map>

namespace fv {

static constexpr int LinkCode = 158;
static constexpr StoryWord LinkEnd = 0xFFFF;

// The place of the next link code's number from a word on; -1 when there is none.
static int nextLink(const StoryWords& words, int from) {
  for (int i = from; i + 1 < words.size(); i += itemLength(words[i])) {
    if (isCodeWord(words[i]) && codeNumber(words[i]) == LinkCode && codeArguments(words[i]) > 0) return i + 1;
  }
  return -1;
}

std::vector<std::uint16_t> GetStoryHyperlinkIds(const PageObject* object) {
  std::vector<std::uint16_t> ids;
  const TextData* text = object ? object->as<TextData>() : nullptr;
  if (!text) return ids;
  for (int i = nextLink(text->words, 0); i >= 0; i = nextLink(text->words, i + 1)) {
    const StoryWord id = text->words[i];
    if (id != LinkEnd && id != 0 && std::ranges::find(ids, id) == ids.end()) ids.push_back(id);
  }
  return ids;
}

// Takes the code at its number's place out of the story, with the end code of the same link.
static void removeLink(StoryWords& words, int place) {
  const int end = nextLink(words, place + 1);
  if (end >= 0 && words[end] == LinkEnd) words.erase(end - 1, 2);
  words.erase(place - 1, 2);
}

// New numbers for old ones; 0 takes the link out.
template <class NewId>
static int renumber(TextData& text, NewId newId) {
  std::map<StoryWord, int> numbers;  // one record stays one record
  for (int i = nextLink(text.words, 0); i >= 0; i = nextLink(text.words, i + 1)) {
    const StoryWord id = text.words[i];
    if (id == LinkEnd || id == 0) continue;
    const auto [place, fresh] = numbers.try_emplace(id);
    if (fresh) place->second = newId(id);
    if (place->second > 0) {
      text.words.set(i, StoryWord(place->second));
    } else {
      removeLink(text.words, i);
      i = std::max(-1, i - 2);
    }
  }
  return int(numbers.size());
}

int ScanStoryHyperlinks(PageObject* object, StoryLinkScan mode) {
  TextData* text = object ? object->as<TextData>() : nullptr;
  if (!text) return 0;
  if (mode == StoryLinkScan::Count) return int(GetStoryHyperlinkIds(object).size());
  HyperlinkTable& links = publicationOf(object)->hyperlinks;
  return renumber(*text, [&links](int id) { return DuplicateHyperlink(links, id); });
}

int DuplicateStoryHyperlinks(PageObject* text) { return ScanStoryHyperlinks(text, StoryLinkScan::Refresh); }

void DeleteStoryHyperlinks(PageObject* object) {
  const std::vector<std::uint16_t> ids = GetStoryHyperlinkIds(object);
  if (ids.empty()) return;
  HyperlinkTable& links = publicationOf(object)->hyperlinks;
  for (std::uint16_t id : ids) {
    if (FindHyperlink(links, id)) DeleteHyperlink(links, id);
    RemoveStoryLink(object, id);
  }
}

void RemapStoryHyperlinks(PageObject* object, const HyperlinkTable& from) {
  if (TextData* text = object ? object->as<TextData>() : nullptr) {
    HyperlinkTable& links = publicationOf(object)->hyperlinks;
    renumber(*text, [&](StoryWord id) {
      const auto found = from.find(id);
      return found == from.end() ? 0 : std::max(0, AddHyperlink(links, found->second));
    });
  }
}

void RemoveStoryLink(PageObject* object, int id) {
  TextData* text = object ? object->as<TextData>() : nullptr;
  if (!text || id <= 0 || id >= LinkEnd) return;
  for (int i = nextLink(text->words, 0); i >= 0;) {
    if (text->words[i] == id) {
      removeLink(text->words, i);
      i = nextLink(text->words, i - 1);
    } else {
      i = nextLink(text->words, i + 1);
    }
  }
}

bool leadAlike(HyperlinkTable& links, int link, int other) {
  if (link == other) return true;
  const HyperlinkRecord *a = FindHyperlink(links, link), *b = FindHyperlink(links, other);
  return a && b && a->linkKind == b->linkKind && a->target == b->target && a->targetPage == b->targetPage &&
         a->alternativeText == b->alternativeText;
}

}  // namespace fv
