/*
 * Keeps the designs of the Portfolio, which are objects in the publication's own list, marked by a
 * flag and a number. Names are held apart, in the Portfolio's categories, and are joined to
 * objects by that number. Adding copies the selection, numbers the first copy and flags all that
 * belongs to it; copying back pastes a design and clears its number. In both directions
 * giveContentTo() sees to it that pictures and embedded data are not shared between page and
 * Portfolio. Callers hold numbers, and objectOf() looks the object up afresh.
 */
#include "bars/portfolio/portfolio_designs.h"

#include <algorithm>
#include <charconv>
#include <utility>

#include "docfile/files/portfolio_file.h"
#include "docfile/records/element_names.h"
#include "docfile/undo/undo_designs.h"
#include "docfile/undo/undo_steps.h"
#include "model/doors.h"
#include "model/frames/frame_pages.h"
#include "model/objects/groups.h"
#include "model/objects/object_queries.h"
#include "model/objects/outlines.h"
#include "model/picture_entries.h"
#include "model/publication.h"
#include "model/view_words.h"
#include "shared/command_ids.h"
#include "shared/message_boxes.h"
#include "shared/program_hub.h"
#include "shared/storages.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "shared/value_scope.h"
#include "text/doors.h"
#include "text/flow/reflow_queue.h"
#include "textedit/edit_step.h"
#include "textedit/objects/deleting.h"
#include "textedit/objects/object_editing.h"
#include "textedit/objects/paste_buffer.h"

namespace fv {

static constexpr int MostDesigns = 31999;

// ---- Names

// They are kept as the file has them: the name, a tab, and the number of its object.
static std::vector<std::string>& names() { return portfolioState().categories; }

// The last tab counts: "Flyer", a tab and "12" give 12. An entry without a tab or without digits
// behind it gives 0, which no design has.
static int numberOfEntry(const std::string& entry) {
  const std::size_t tab = entry.rfind('\t');
  int number = 0;
  if (tab != std::string::npos) std::from_chars(entry.data() + tab + 1, entry.data() + entry.size(), number);
  return number;
}

static std::string nameOf(int number) {
  const auto entry = std::ranges::find(names(), number, numberOfEntry);
  return entry == names().end() ? std::string(LoadStringRes(StringId::UnnamedDesign))
                                : entry->substr(0, entry->rfind('\t'));
}

static void forgetName(int number) {
  std::erase_if(names(), [number](const std::string& entry) { return numberOfEntry(entry) == number; });
  portfolioState().modified = true;
}

// The old entry goes first, so a number has one name at most. Tabs are taken out of the name,
// since a tab marks where the number starts.
static void setName(int number, const std::string& name) {
  static constexpr std::size_t LongestEntry = 49;
  const std::string behind = '\t' + std::to_string(number);
  forgetName(number);
  std::string shown = name;
  std::erase(shown, '\t');
  // The limit counts bytes and includes tab and number: number 12 leaves 46 bytes for the name.
  // Bytes of the form 10xxxxxx continue a UTF-8 letter, so they are dropped together with the byte
  // that leads them.
  while (shown.size() + behind.size() > LongestEntry) {  // letters stay whole
    while (!shown.empty() && (shown.back() & 0xC0) == 0x80) shown.pop_back();
    if (!shown.empty()) shown.pop_back();
  }
  names().push_back(shown + behind);
}

std::vector<Design> portfolioDesigns() {
  std::vector<Design> designs;
  if (!shownList()) return designs;
  for (PageObject& object : shownList()->objects) {
    // Both are needed: members, outlines and texts of a design carry the flag too, but only its
    // main object has a number.
    const bool isDesign = object.portfolioNumber && object.objectFlags & ObjectFlags::Portfolio;
    if (isDesign) designs.push_back({nameOf(object.portfolioNumber), object.portfolioNumber, &object});
  }
  std::ranges::sort(designs, sortsBefore, &Design::name);
  return designs;
}

// Tries the count plus one, then the lowest gap. With 1, 2 and 4 in use, 4 is taken and the search
// gives 3.
static int freeNumber() {
  const std::vector<Design> designs = portfolioDesigns();
  const auto isFree = [&](int number) { return std::ranges::find(designs, number, &Design::number) == designs.end(); };
  int number = int(designs.size()) + 1;
  if (isFree(number)) return number;
  for (number = 1; number <= MostDesigns && !isFree(number);) ++number;
  return number;
}

static PageObject* objectOf(int number) {
  const std::vector<Design> designs = portfolioDesigns();
  const auto design = std::ranges::find(designs, number, &Design::number);
  return design == designs.end() ? nullptr : design->object;
}

// ---- Into the Portfolio

// A frame needs all of its story, and a marquee its page.
static std::optional<StringId> refusal(const PageObject& object) {
  // Members are asked first and at any depth, so one unfit object keeps the whole group out.
  for (const PageObject* member : CollectGroupMembers(&object)) {
    if (const auto reason = refusal(*member)) return reason;
  }
  const FramePage* frame = IsPageBox(&object) ? framePage(BoxPageId(&object)) : nullptr;
  if (frame && (frame->previous != NoFramePage || frame->next != NoFramePage)) {
    return StringId::OnlySingleFramesContaining;
  }
  const PictureEntry* entry = pictureEntryOf(&object);
  if (entry && entry->pictureType == PictureTypeCode::Marquee) return StringId::AnimatedMarqueesCannotPlaced;
  return std::nullopt;
}

// Pictures of the Portfolio are saved with it, those of pages with the publication.
static void givePictureTo(PictureData& picture, PictureEntry* entry, bool portfolio) {
  if (!entry || bool(entry->flags & PictureEntry::Portfolio) == portfolio) return;
  // The flag belongs to the entry and thus to all its users. A shared entry is therefore copied
  // first, and this object moves to the copy; if that fails, it stays with the old entry and flag.
  if (entry->useCount > 1) {
    const int own = AddPictureEntry(entry);
    if (own < 0) return;
    ReleasePictureEntry(picture.geometry.pictureEntry);
    picture.geometry.pictureEntry = std::int16_t(own);
    entry = pictureEntry(own);
  }
  // Toggling is enough, as the first test has left only entries whose flag differs from what is
  // wanted.
  entry->flags ^= PictureEntry::Portfolio;
}

// The slot is taken first because its number names the new storage. When creating or copying
// fails, it is given back and the result is negative.
static int copyOfSlot(int slot) {
  Storage& all = workingStorages(*openPublication()).ole;
  const int own = AddSlotEntry(0);
  Storage copy;
  if (own < 0) return own;
  const FileError error =
      CreateSubStorage(all, GetElementName(ElementId::OleData, own), StorageModeCode::Replace, copy);
  if (error == FileError::None && CopyStorageTo(openElement(all, ElementId::OleData, slot), copy) == FileError::None)
    return own;
  ReleaseSlotEntry(own);
  return -1;
}

// So is what embedded objects consist of.
static void giveEmbeddedTo(OleData& object, bool portfolio) {
  // A reference, so the exchange below puts the new slot into the object itself before the old one
  // is released.
  std::int16_t& slot = object.geometry.storageNumber;
  SlotEntry* entry = slotEntry(slot);
  if (!entry || bool(entry->flags & PictureEntry::Portfolio) == portfolio) return;
  if (entry->useCount > 1) {
    const int own = copyOfSlot(slot);
    if (own < 0) return;
    ReleaseSlotEntry(std::exchange(slot, std::int16_t(own)));
    entry = slotEntry(own);
  }
  entry->flags = std::uint16_t(portfolio ? PictureEntry::Portfolio : 0);
}

static void giveContentTo(PageObject& object, bool portfolio) {
  if (PictureData* picture = object.as<PictureData>()) givePictureTo(*picture, pictureEntryOf(&object), portfolio);
  if (OleData* embedded = object.as<OleData>()) giveEmbeddedTo(*embedded, portfolio);
}

// With all that the object consists of.
static void takeOffPage(PageObject& object) {
  std::vector<PageObject*> all = CollectGroupMembers(&object, true);
  all.push_back(&object);
  for (PageObject* each : all) {
    each->objectFlags |= ObjectFlags::Portfolio;
    giveContentTo(*each, true);
    if (PageObject* box = GetAttributeObject(each)) box->objectFlags |= ObjectFlags::Portfolio;
    if (PageObject* outline = FindObjectReferencing(shownList(), each)) outline->objectFlags |= ObjectFlags::Portfolio;
    if (!IsPageBox(each)) continue;
    const FramePageId frame = BoxPageId(each);
    SetPageFlag(frame, FramePageFlags::Portfolio, FlagOp::Set);
    // Texts in a frame are not among its group members and are found by the page they stand on.
    for (PageObject& text : shownList()->objects) {
      if (text.isText() && framePageOf(&text) == frame) text.objectFlags |= ObjectFlags::Portfolio;
    }
  }
}

int addToPortfolio(KeepDesign how) {
  PageObject* object = selectedRecord();
  if (!object) return 0;
  // Comes before the step and the grouping, so a refusal leaves the publication as it was.
  if (const auto reason = refusal(*object)) {
    ShowMessageId(*reason, BoxOk | BoxWarning);
    return 0;
  }
  std::optional<EditStep> step = EditStep::ofSelection(StringId::UndoAddPortfolio);
  if (!step) return 0;
  if (isMultipleSelection(selectedRecord())) DispatchMenuCommand(CommandId::GroupObjects);
  // Grouping has changed the selection, so the record is fetched again.
  object = selectedRecord();
  // The id is kept for the deletion at the end, where the original is looked up anew after objects
  // were inserted.
  const ObjectId source = object->id;
  step->touch(*object);
  const ValueScope ofNoMaster(viewWords().newObjectView, MasterView::Page);
  const std::vector<PageObject*> copies = insertObjects(copyObjects(object, StoryPart::Copied));
  RunPendingReflow(ViewUpdate::Later);
  if (copies.empty()) return 0;
  const int number = freeNumber();
  copies.front()->portfolioNumber = std::uint16_t(number);
  for (PageObject* copy : copies) takeOffPage(*copy);
  setName(number, std::string(LoadStringRes(StringId::UnnamedDesign)));
  // The original goes only now that its copy is complete; the returns above leave it on the page.
  if (how == KeepDesign::Move) {
    EndObjectEdit();
    deleteObject(FindPageObject(source));
  }
  if (!step->finish()) exchangeDesignsInSteps(*openPublication());  // or Undo of what came before would take it out
  return number;
}

// ---- And back

bool copyFromPortfolio(int number, Point corner) {
  PageObject* design = objectOf(number);
  if (!design) return false;
  EditStep step(StringId::UndoCopyPortfolio);
  EndObjectEdit();
  if (!pasteObjects(copyObjects(design, StoryPart::Copied), corner)) return false;
  // Relies on pasteObjects() leaving the pasted copy selected.
  PageObject* copy = selectedRecord();
  copy->portfolioNumber = 0;
  // The copy may still share its entries with the design; this gives it its own, and the design
  // keeps those of the Portfolio.
  giveContentTo(*copy, false);
  for (PageObject* member : CollectGroupMembers(copy, true)) giveContentTo(*member, false);
  return true;
}

void renameDesign(int number, const std::string& name) {
  // An unknown number or an empty name changes nothing.
  if (objectOf(number) && !name.empty()) setName(number, name);
}

void deleteDesign(int number) {
  PageObject* design = objectOf(number);
  if (!design) return;
  // Lasts to the end of the function and so covers the deletion.
  const UndoPause pause;  // steps know nothing of the Portfolio
  deleteObject(design);
  forgetName(number);
}

}  // namespace fv
