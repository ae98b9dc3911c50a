/*
 * Gathers the index marks of all listed texts into a map sorted by main and sub entry, turns it
 * into styled lines and has PlaceGeneratedList set them on pages. Pages are kept as slots
 * throughout, so BuildIndex can store their numbers after placing, when pages in front may have
 * shifted them. The same gathering also answers what an index would hold now, without building
 * one.
 */
#include "writing/lists/index.h"

#include <algorithm>
#include <map>
#include <utility>

#include "model/doors.h"
#include "model/publication.h"
#include "model/standard_objects.h"
#include "platform/files/code_page.h"
#include "platform/files/nearest_letters.h"
#include "shared/index_marks.h"
#include "shared/story_letters.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "text/stories/smart_quotes.h"
#include "text/stories/story_cursor.h"
#include "writing/lists/index_marks.h"

namespace fv {

namespace {

struct IndexEntry {
  IndexMark mark;  // as it was written first
  std::vector<PageSlot> pages;
};

// Orders entries as readers look for them; the same letters in another case or with other quotes are the same.
using SortingKey = std::pair<std::string, std::string>;
// The second part keeps entries apart that sort alike but differ in their letters. "apple" and
// "Apple" get the same key and become one entry.
SortingKey sortingKey(std::string letters) {
  std::ranges::transform(letters, letters.begin(),
                         [](char code) { return char(upperCase(straightQuote(std::uint8_t(code)))); });
  return {sortingLetters(letters), letters};
}

using IndexEntries = std::map<std::pair<SortingKey, SortingKey>, IndexEntry>;  // by main entry and sub entry

// Nothing for a mark without a main entry.
IndexEntry* entryOf(IndexEntries& entries, std::string_view letters) {
  IndexMark mark = ParseIndexEntry(letters);
  if (mark.main.empty()) return nullptr;
  // Built before the mark is moved away below. An entry that is already there stays as it is, so
  // the first spelling wins.
  const auto key = std::pair(sortingKey(mark.main), sortingKey(mark.sub));
  return &entries.try_emplace(key, IndexEntry{std::move(mark), {}}).first->second;
}

IndexEntries gatherEntries() {
  IndexEntries entries;
  forEachListedText([&entries](PageObject& text, PageSlot page) {
    for (const std::string& letters : textsUnderCondition(&text, IndexCondition)) {
      IndexEntry* const entry = entryOf(entries, letters);
      // Looking at the last page is enough, because pages come in ascending order: marks on 3, 3
      // and 5 leave 3 and 5.
      if (entry && (entry->pages.empty() || entry->pages.back() != page)) entry->pages.push_back(page);
    }
  });
  return entries;
}

const PageObject* styleNamed(StringId name) {
  const PageObject* style = FindNamedStyle(std::string(LoadStringRes(name)));
  // Something else of that name counts as no style, which EntryWriter can deal with.
  return style && style->isText() ? style : nullptr;
}

std::vector<ListEntry> linesOf(const IndexEntries& entries, const ListChoices& choices) {
  const PageObject *main = styleNamed(StringId::IndexMain), *sub = styleNamed(StringId::IndexSub),
                   *separator = styleNamed(StringId::IndexSeparator);
  std::vector<ListEntry> lines;
  if (choices.hasTitle)
    lines.push_back({SmartQuoteString(lettersForStory(choices.title)), styleNamed(StringId::IndexTitle), {}});
  char letter = 0;
  const SortingKey* before = nullptr;
  for (const auto& [key, entry] : entries) {
    const SortingKey& mainKey = key.first;
    // The exchange also remembers the new letter, which the heading then shows.
    if (choices.letterHeadings && std::exchange(letter, mainKey.first.front()) != mainKey.first.front())
      lines.push_back({std::string(1, letter), separator, {}});
    const bool isNew = !before || *before != mainKey;
    before = &mainKey;
    if (entry.mark.sub.empty()) {
      lines.push_back({entry.mark.main, main, entry.pages});
    } else {
      // A main entry that has only sub entries gets a line without pages, once. Marks for "green"
      // and "red" below "apple" give "apple", "green", "red".
      if (isNew) lines.push_back({entry.mark.main, main, {}});
      lines.push_back({entry.mark.sub, sub, entry.pages});
    }
  }
  return lines;
}

// With the pages that each has now.
void storeEntries(const IndexEntries& entries) {
  std::vector<std::string> items;
  for (const auto& [key, entry] : entries) {
    items.push_back(entry.mark.text());
    // A tab before the first number, commas before the others: pages 3 and 7 end the item with a
    // tab and "3,7".
    const char* between = "\t";
    for (const PageSlot page : entry.pages)
      items.back() += std::exchange(between, ",") + std::to_string(PageNumberFromIndex(page).value);
  }
  StoreIndexEntries(items);
}

}  // namespace

std::vector<ListEntry> indexEntries() { return linesOf(gatherEntries(), {}); }

std::vector<std::string> indexMarkTexts() {
  IndexEntries entries = gatherEntries();
  // Added last, so the spelling in the texts goes before that of a known entry.
  for (const std::string& known : knownIndexEntries()) entryOf(entries, known);
  std::vector<std::string> texts;
  for (const auto& [key, entry] : entries) texts.push_back(entry.mark.text());
  return texts;
}

ListResult BuildIndex(const ListChoices& choices) {
  EnsureStandardStyles(*openPublication());  // the user may have deleted those of the entries
  const IndexEntries entries = gatherEntries();
  // Asked here, since a title would make the lines look like something to list.
  if (entries.empty()) return ListResult::NothingToList;
  const ListResult result = PlaceGeneratedList(GeneratedList::Index, choices, linesOf(entries, choices));
  if (result == ListResult::Built) storeEntries(entries);
  return result;
}

}  // namespace fv
