/*
 * Finds where a generated list stands, walks through the texts that may feed one, and writes
 * entries into a chain of frames. A flag on the frames marks the list; PlaceGeneratedList sets it
 * and FindGeneratedPage looks for it. Placing runs in a fixed order within one edit step: pick or
 * make the first frame, import the entries through EntryWriter, add the pages that the overflow
 * needs, drop those left empty, and give the page behind the list its old side again. If the text
 * or its pages find no room, the whole step is taken back.
 */
#include "writing/lists/generated_lists.h"
#include "text/doors.h"

#include <algorithm>
#include <array>
#include <map>
#include <utility>

#include "docfile/doors.h"
#include "docfile/records/field_codes.h"
#include "model/doors.h"
#include "model/frames/text_objects.h"
#include "model/objects/object_queries.h"
#include "model/pages/master_sides.h"
#include "model/publication.h"
#include "shared/busy_cursor.h"
#include "shared/string_ids.h"
#include "text/flow/frame_links.h"
#include "text/flow/reflow_queue.h"
#include "text/flow/story_flow.h"
#include "text/lines/column_heights.h"
#include "text/lines/tab_stops.h"
#include "text/stories/story_cursor.h"
#include "text/stories/story_writing.h"
#include "textedit/caret/story_steps.h"
#include "textedit/caret/text_creation.h"
#include "textedit/edit_step.h"
#include "textedit/objects/object_editing.h"
#include "textedit/selection_state.h"
#include "textedit/stories/text_import.h"

namespace fv {

static std::uint32_t flagOf(GeneratedList list) {
  return list == GeneratedList::Contents ? FramePageFlags::ContentsPage : FramePageFlags::IndexPage;
}

// Goes by the slot, so after pages have come or gone it gives the number that the page has now.
static PageNumber pageOf(FramePageId frame) { return PageNumberFromIndex(framePage(frame)->pageSlot); }

// ---- What there is

static bool hasPageNumber(const PageObject& text) {
  const StoryWords& words = text.as<TextData>()->words;
  // Steps over whole items, since the words that belong to a code could look like a code
  // themselves. The kind of a field is in its third word, hence the i + 2 in the limit.
  for (std::int32_t i = 0; i + 2 < words.size(); i += itemLength(words[i])) {
    if (isCode(words[i], StoryCode::Field) && std::int16_t(words[i + 2]) == FieldList::PageNumbers) return true;
  }
  return false;
}

// The user may have deleted the list and written something else in its place, which no other list may replace.
static bool holdsList(GeneratedList list, FramePageId frame) {
  // Without page numbers there is no field by which to know the list, so the flag alone decides.
  if (list == GeneratedList::Contents && !listChoices(list).pageNumbers) return true;
  StoryFlow story(frame);
  const std::vector<PageObject*> texts = story.texts();
  // An emptied list still counts. One text with a page number is enough, as titles have none.
  return texts.empty() || std::ranges::any_of(texts, [](const PageObject* text) { return hasPageNumber(*text); });
}

FramePageId FindGeneratedPage(GeneratedList list) {
  FramePageId found;
  frameTable()->forEachUsed([&](FrameIndex, const FramePage& frame) {
    // Frames whose page has no number are passed over. Of the others the one on the lowest page
    // wins, and it only leads to the chain, whose first frame is the answer. If that chain no
    // longer holds the list, no other flagged one is tried.
    if (!(frame.flags & flagOf(list)) || !pageOf(frame.id)) return;
    if (!isFrame(found) || pageOf(frame.id) < pageOf(found)) found = frame.id;
  });
  if (!isFrame(found)) return found;
  const FramePageId first = firstOfChain(found);
  return holdsList(list, first) ? first : NoFramePage;
}

static FramePageId selectedSequence() {
  const FramePageId selected = shownPage().selectedFrame;
  const PageObject* box = isFrame(selected) ? PageBoxItem(selected) : nullptr;
  // Frames that repeat on pages or lie on the pasteboard can't take a list.
  if (!box || repeatsOnPages(box) || IsObjectOffPage(box, OffPage::Pasteboard)) return NoFramePage;
  const std::vector<FramePageId> chain = chainOf(selected);
  const auto holdsText = [](FramePageId each) { return framePage(each)->frameCount > 0 || LocatePageObject(each); };
  // One frame with text rules out the whole chain, because the list fills it from its first frame,
  // whichever of them was selected.
  return std::ranges::any_of(chain, holdsText) ? NoFramePage : chain.front();
}

bool isEmptySequenceSelected() { return isFrame(selectedSequence()); }

static bool isListed(const PageObject& object, const std::array<FramePageId, 2>& lists) {
  const TextData* text = object.as<TextData>();
  if (!text || text->frameFlags & FrameFlags::Overflow) return false;
  // A list must not list itself or the other one. Without the isFrame test a text in no frame
  // could match the empty place of a list that wasn't found.
  if (isFrame(text->framePageId) && std::ranges::count(lists, firstOfChain(text->framePageId)) > 0) return false;
  return !repeatsOnPages(&object) && !IsObjectOffPage(&object, OffPage::Pasteboard);
}

// Both lists are looked up once, before the walk, and visit is called while the objects of a page
// are being gone through. So visit must leave objects, pages and lists as they are. Pages come in
// ascending order, which callers may use to drop repeated ones; the walk ends at the first number
// without a page.
void forEachListedText(const std::function<void(PageObject& text, PageSlot page)>& visit) {
  const BusyScope busy;
  giveObjectsTheirPage();
  const std::array lists{FindGeneratedPage(GeneratedList::Contents), FindGeneratedPage(GeneratedList::Index)};
  for (PageNumber page{1}; ObjectList* list = GetPageObjects(page); ++page) {
    for (PageObject& object : list->objects) {
      if (isListed(object, lists)) visit(object, slotOfList(list));
    }
  }
}

// ---- Entries

namespace {

// Each entry is a text of its own, with the look of its style.
class EntryWriter {
 public:
  // Keeps a reference to the entries, which must outlive the writer. The only tab stop stands at
  // the right edge of a column of this width; a space as leader becomes 0, which is none.
  EntryWriter(const std::vector<ListEntry>& entries, const ListChoices& choices, int width)
      : entries_(entries), alignsNumbers_(choices.rightAligned) {
    const std::uint8_t leader = choices.leader == ' ' ? std::uint8_t(0) : std::uint8_t(choices.leader);
    tabs_.count = 1;
    tabs_.stops[0] = {std::int16_t(width), TabKind::Right, leader};
  }

  // Gives one entry for each call, so there has to be at least one; PlaceGeneratedList turns away
  // empty lists before. The data of the pattern overwrites all that the text had, so it has to be
  // copied before the entry is written.
  TextSource::Part next(PageObject& text) {
    const ListEntry& entry = entries_[next_++];
    *text.as<TextData>() = *patternOf(entry.style).as<TextData>();
    text.name = entry.style ? entry.style->name : std::string();
    write(text, entry);
    return next_ == entries_.size() ? TextSource::Part::Last : TextSource::Part::More;
  }

 private:
  const PageObject& patternOf(const PageObject* style) {
    // Made once for each style and copied from then on, as a list may have many entries of the
    // same style. No style at all is a key like any other.
    OwnedObject& pattern = patterns_[style];
    if (pattern) return *pattern;
    pattern = newText(0, style);
    TextData& text = *pattern->as<TextData>();
    text.contentsLevel = 0;
    text.lineAbove = text.lineBelow = nullptr;  // those of its style show
    const TextReading writing(pattern.get());
    // Tab stops of the style win. The width and leader of this list work only where the style has
    // none.
    if (writing->textStart.tabs->count == 0) StoreTabStops(*writing, tabs_);
    return *pattern;
  }

  void write(PageObject& text, const ListEntry& entry) const {
    const TextReading writing(&text);
    const auto put = [&](const std::string& letters) {
      toEnd(*writing);
      std::vector<StoryWord> words;
      for (const char letter : letters) words.push_back(textWord(std::uint8_t(letter)));
      PutStoryWords(*writing, words);
    };
    put(entry.text);
    // Goes in front of the first page only; the exchange below leaves a comma for the rest. With
    // pages 3 and 7, "Apples" becomes "Apples", a tab and "3, 7", or else "Apples, 3, 7". Without
    // pages nothing follows the text.
    const char* between = alignsNumbers_ ? "\t" : ", ";
    for (const PageSlot page : entry.pages) {
      put(std::exchange(between, ", "));
      toEnd(*writing);
      // The field holds the slot, not the number, together with the number as it reads now.
      PutStoryField(*writing, FieldList::PageNumbers, page.value, FormatPageNumberOfSlot(page));
    }
  }

  static void toEnd(TextState& text) {
    static constexpr int ParagraphEndAndStoryEnd = 3;
    // New words go in front of the closing ones, which must stay last: in a story of 10 words the
    // cursor goes to 7, in an empty one of 3 to 0.
    CursorToWord(text, text.text->words.size() - ParagraphEndAndStoryEnd);
  }

  const std::vector<ListEntry>& entries_;
  const bool alignsNumbers_;
  TabTable tabs_;
  std::map<const PageObject*, OwnedObject> patterns_;
  std::size_t next_ = 0;
};

// Pages that come or go in front of a page may make a right one of it that was a left one. A blank page keeps it as it
// was.
class PageSide {
 public:
  // Has to be made before pages change. It remembers the slot, since the number is what will
  // shift.
  explicit PageSide(PageNumber page)
      : page_(PageIndexFromNumber(openPublication()->pages, page)), wasLeft_(IsLeftHandPage(page)) {}
  void keep() const;

 private:
  const PageSlot page_;  // none behind the last one
  const bool wasLeft_;
};

}  // namespace

// ---- Pages

static bool holdsNothingBut(PageNumber page, FramePageId frame) {
  const ObjectList* list = GetPageObjects(page);
  // Objects that repeat from elsewhere or lie on the pasteboard don't count. With NoFramePage the
  // page must hold nothing of its own; a page that doesn't exist gives false.
  return list && std::ranges::all_of(list->objects, [frame](const PageObject& object) {
           return (isFrame(frame) && BoxPageId(&object) == frame) || repeatsOnPages(&object) || isOfPasteboard(object);
         });
}

static bool isBlankFiller(PageNumber page) {
  // The mark alone isn't enough: the user may have put something on the filler since, and then it
  // stays.
  return PageTableFlag(page, PageFlags::Padding) && holdsNothingBut(page, NoFramePage);
}

void PageSide::keep() const {
  const PageNumber page = PageNumberFromIndex(page_);
  // Nothing to do if the page is gone, if there was none, or if its side is the same. A page 3
  // that has become 5 is still a right one; as 4 it would be a left one.
  if (page < PageNumber(1) || IsLeftHandPage(page) == wasLeft_) return;
  // Taking away a filler in front turns the side just as adding one does, so fillers don't pile up
  // when a list is built again and again.
  if (page > PageNumber(1) && isBlankFiller(page - 1)) {
    DeletePages(page - 1, page - 1);
  } else if (InsertBlankPages(1, page)) {
    // The new page has taken this number and the old one has moved on by one. The mark lets a
    // later run remove it.
    PageTableFlag(page, PageFlags::Padding, FlagOp::Set);
  }
}

// Like another one, or as new frames are.
static FramePageId frameInMargins(PageNumber page, std::uint32_t flag, FramePageId like = NoFramePage) {
  // The frame is made on the shown page, so the page has to be turned first. PlaceGeneratedList
  // goes back to the user's page at the end.
  turnPage(page);
  const FrameIndex made = CreateFramePage(shownList(), shownList()->layout.margins, FindPageIndex(like));
  framePage(made)->flags |= flag;
  return framePage(made)->id;
}

static FramePageId frameOnNewPage(ListTarget place, std::uint32_t flag) {
  // Any other place means the end, also when the current list or the selected frames were asked
  // for but not found.
  const bool atStart = place == ListTarget::Start;
  if (!(atStart ? InsertBlankPages(1, PageNumber(1)) : AppendBlankPage())) return NoFramePage;
  return frameInMargins(PageNumber(atStart ? 1 : openPublication()->pages.pageCount()), flag);
}

// A list that stands among other things, as on the front page of a newsletter, goes on nowhere: its frame shows that
// there was no room.
static bool fillsPage(FramePageId frame) {
  // Reckoned in 64 bits, as the product of two lengths may be too large for 32. More than half is
  // needed: within margins of 100 by 200 a frame of 100 by 100 doesn't fill the page.
  const auto area = [](const Rect& rect) { return std::int64_t(rect.width()) * rect.height(); };
  return area(framePage(frame)->box()) > area(GetPageObjects(pageOf(frame))->layout.margins) / 2;
}

// Behind the list's last page, as many as its text needs. False when the publication can't have them all.
static bool addPages(FramePageId last, std::uint32_t flag) {
  // An estimate, repeated until the text fits. An overflow of 2500 with room for 1000 on a page
  // gives 2 pages; if some text is still left over, the next turn adds more. At least one page is
  // added each time, and the room counts as at least 1 so that nothing is divided by zero.
  while (fillsPage(last) && StoryFlow(last).hasOverflow()) {
    const std::int64_t room =
        std::int64_t(countColumns(*framePage(last))) * GetPageObjects(pageOf(last))->layout.margins.height();
    const int count = int(std::max<std::int64_t>(OverflowHeight(last) / std::max<std::int64_t>(room, 1), 1));
    const PageNumber first = pageOf(last) + 1;
    if (!InsertBlankPages(count, first)) return false;
    const FramePageId before = last;
    for (int i = 0; i < count; ++i) {
      const FramePageId frame = frameInMargins(first + i, flag, last);
      // Links the frame that was last so far to the new one, which becomes the last in the same
      // step.
      LinkFramePages(FindPageIndex(std::exchange(last, frame)), FindPageIndex(frame));
    }
    QueuePageReflow(before);
    // The text must have flowed into the new frames before the loop asks for overflow again, or it
    // would add pages for text that has already found its place.
    RunPendingReflow(ViewUpdate::Later);
    if (framePage(framePage(before)->next)->frameCount == 0) break;  // not a single line has room there
  }
  return true;
}

// Pages that a longer list before had needed.
static void dropEmptyPages(FramePageId first, std::uint32_t flag) {
  // Works from the back and reads the chain anew after each page, whose frame has gone with it. It
  // stops at the first page that lacks the flag, has text or holds anything else, and the first
  // frame always stays.
  for (FramePageId last = chainOf(first).back(); last != first; last = chainOf(first).back()) {
    const PageNumber page = pageOf(last);
    if (!SetPageFlag(last, flag) || framePage(last)->frameCount > 0 || !holdsNothingBut(page, last)) return;
    DeletePages(page, page);
  }
}

// ---- All of it

static PageNumber pageBehind(FramePageId first) {
  // Fillers behind the list are skipped: what has to keep its side is the page after them.
  PageNumber page = pageOf(chainOf(first).back()) + 1;
  while (PageTableFlag(page, PageFlags::Padding)) ++page;
  return page;
}

ListResult PlaceGeneratedList(GeneratedList list, const ListChoices& choices, const std::vector<ListEntry>& entries) {
  if (entries.empty()) return ListResult::NothingToList;
  const SelectionBracket bracket;
  const BusyScope busy;
  // A slot, as the number of the user's page may be another one when the list is done.
  const PageSlot usersPage = slotOfList(shownList());
  const std::uint32_t flag = flagOf(list);
  // Asked while the selection still stands, before the edit ends and pages are turned.
  FramePageId first = choices.place == ListTarget::CurrentList      ? FindGeneratedPage(list)
                      : choices.place == ListTarget::SelectedFrames ? selectedSequence()
                                                                    : NoFramePage;
  EndObjectEdit();
  EditStep step(list == GeneratedList::Contents ? StringId::Contents : StringId::Index);
  // A new list has page 1 watched. If a single page goes in at the start, the old first page would
  // become 2, a left one; keep puts a filler in between, so that it becomes 3.
  const PageSide behind(isFrame(first) ? pageBehind(first) : PageNumber(1));
  if (choices.place != ListTarget::CurrentList) SetPageFlag(PageLevel, flag, FlagOp::Clear);  // its text stays
  if (!isFrame(first)) first = frameOnNewPage(choices.place, flag);
  bool placed = false;
  if (isFrame(first)) {
    SetPageFlag(first, flag, FlagOp::Set);
    turnPage(pageOf(first));
    EntryWriter writer(entries, choices, columnArea(*framePage(first), 0).width());
    const TextSource source{.read = [&writer](PageObject& text) { return writer.next(text); }, .name = choices.title};
    placed = importText(source, {.frame = first, .replaces = true, .asks = false});
    EndObjectEdit();
  }
  // Pages are added only after the text has been placed; otherwise there may not even be a first
  // frame whose chain could be asked for.
  if (!placed || !addPages(chainOf(first).back(), flag)) {
    step.takeBack();
    return ListResult::NoRoom;
  }
  dropEmptyPages(first, flag);
  // After the empty pages have gone, since only then is the number of pages in front final.
  behind.keep();
  const PageNumber back = PageNumberFromIndex(usersPage);
  // The user's page may have been one of those deleted; then the list itself is shown.
  turnPage(back < PageNumber(1) ? pageOf(first) : back);
  return ListResult::Built;
}

}  // namespace fv
