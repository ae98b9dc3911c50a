#include "writing/stories/text_manager.h"

#include <vector>

#include "frame/dialog_kit/dialog_registry.h"
#include "model/doors.h"
#include "model/frames/frame_chains.h"
#include "model/objects/object_queries.h"
#include "model/pages/master_sides.h"
#include "model/pages/page_visits.h"
#include "model/publication.h"
#include "platform/desktop/windows/event_loop.h"
#include "shared/busy_cursor.h"
#include "shared/dialog_ids.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "text/flow/story_flow.h"
#include "text/stories/story_codes.h"
#include "textedit/objects/going_to_objects.h"

namespace fv {

namespace {

enum Item { Edit = 3, Display = 4, Stories = 100, FreeTexts = 101 };

struct Entries {
  std::vector<StoryOrObject> stories;
  std::vector<StoryOrObject> freeTexts;
};

std::string beginningOf(const PageObject* text) {
  static constexpr std::size_t Room = 40, Left = 35;
  std::string letters;
  const StoryWords& words = text->as<TextData>()->words;
  bool isEntry = false;  // of the index, which readers of the page do not see
  for (std::int32_t i = 0; i < words.size() && letters.size() <= Room; i += itemLength(words[i])) {
    if (isCode(words[i], StoryCode::Condition) && i + 1 < words.size()) isEntry = words[i + 1] != 0;
    if (!isEntry && !(words[i] & 0x8000))
      letters += char(plainCharacter(words[i]) == '\t' ? ' ' : plainCharacter(words[i]));
    if (breakAt(words, i) == BreakKind::ParagraphEnd && !letters.empty()) letters += ' ';
  }
  while (letters.ends_with(' ')) letters.pop_back();
  return utf8OfLatin(letters.size() <= Room ? letters : letters.substr(0, Left) + "...");
}

void listStories(const Control& list, std::vector<StoryOrObject>& entries) {
  frameTable()->forEachUsed([&](FrameIndex, const FramePage& frame) {
    if (firstOfChain(frame.id) != frame.id) return;
    const std::vector<PageObject*> texts = StoryFlow(frame.id).texts();
    const ChainRecord* chain = chainRecord(frame.chainKey);
    if (texts.empty()) return;
    list.add((chain ? chain->name : std::string()) + '\t' + beginningOf(texts.front()), std::int64_t(entries.size()));
    entries.push_back({.frame = frame.id});
  });
}

void listFreeTexts(const Control& list, std::vector<StoryOrObject>& entries) {
  for (PageNumber page{1}; ObjectList* objects = GetPageObjects(page); page = PageNumber(page.value + 1)) {
    for (const PageObject& object : objects->objects) {
      if (!object.isText() || IsPageTextFrame(&object)) continue;
      const bool isMaster = repeatsOnPages(&object);
      const std::string place = isMaster ? std::string(LoadStringRes(StringId::MasterPage))
                                         : std::string(LoadStringRes(StringId::PageWord)) + std::to_string(page.value);
      list.add(place + '\t' + beginningOf(&object), std::int64_t(entries.size()));
      entries.push_back(
          {.object = object.id, .page = page, .master = isMaster ? GetMasterPageSide(&object) : MasterView::Page});
    }
  }
}

bool open(const Dialog& dialog) {
  const BusyScope busy;
  Entries& entries = dialogState<Entries>(dialog);
  const Control stories = dialog.item(Stories), freeTexts = dialog.item(FreeTexts);
  listStories(stories, entries.stories);
  listFreeTexts(freeTexts, entries.freeTexts);
  (entries.stories.empty() ? freeTexts : stories).select(0);
  const bool any = !entries.stories.empty() || !entries.freeTexts.empty();
  dialog.item(Edit).enable(any);
  dialog.item(Display).enable(any);
  return true;
}

void show(const Dialog& dialog, bool edit) {
  const Entries& entries = dialogState<Entries>(dialog);
  const int story = dialog.item(Stories).selected(), freeText = dialog.item(FreeTexts).selected();
  if (story < 0 && freeText < 0) return;
  const StoryOrObject place =
      story >= 0 ? entries.stories[std::size_t(story)] : entries.freeTexts[std::size_t(freeText)];
  dialog.close(DialogOk);
  post([place, edit] { GoToStoryOrPage(place, edit); });  // once the dialog is gone
}

void command(const Dialog& dialog, int id, int notification) {
  const bool isList = id == Stories || id == FreeTexts;
  if (isList && notification == Chosen) dialog.item(id == Stories ? FreeTexts : Stories).select(-1);
  if (isList && notification == DoubleClicked) return show(dialog, true);
  if (notification != Clicked) return;
  if (id == Edit || id == Display) return show(dialog, id == Edit);
  if (id == DialogOk || id == DialogCancel) dialog.close(id);
}

}  // namespace

void registerTextManager() { registerDialogs({DialogId::TextManager}, {.opening = open, .command = command}); }

}  // namespace fv
