#include "web/dialogs/picture_properties.h"

#include <algorithm>
#include <deque>
#include <set>

#include "dialogs/wizards/page_range.h"
#include "drawing/pages/overlap_groups.h"
#include "frame/commands/command_table.h"
#include "frame/dialog_kit/beside_object.h"
#include "frame/dialog_kit/dialog_registry.h"
#include "frame/dialog_kit/property_sheets.h"
#include "frame/window/main_window.h"
#include "model/doors.h"
#include "model/objects/geometry.h"
#include "model/objects/object_geometry.h"
#include "model/pages/page_visits.h"
#include "model/stories/hyperlinks.h"
#include "shared/command_ids.h"
#include "shared/dialog_ids.h"
#include "shared/message_boxes.h"
#include "shared/program_hub.h"
#include "shared/sheet_ids.h"
#include "shared/story_letters.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "textedit/edit_step.h"
#include "textedit/objects/going_to_objects.h"
#include "textedit/objects/object_editing.h"

namespace fv {

namespace {

struct ChosenPictures {
  std::optional<PageRange> pages;  // none: the selected object alone
};
ChosenPictures& chosenPictures() { return session().part<ChosenPictures>(); }

// ---- The wizard

constexpr int SelectedOnly = 203;

bool openWizard(const Dialog& page) {
  const PageObject* selected = selectedRecord();
  const bool isPicture = selected && WillExportAsPicture(*selected);
  page.item(SelectedOnly).enable(isPicture);
  page.checkRadio(PageRangeItem::All, SelectedOnly, isPicture ? SelectedOnly : int(PageRangeItem::All));
  openPageRange(page);
  return true;
}

void choosePages(const Dialog& page, int id, int notification) {
  if (notification == Clicked && id >= PageRangeItem::All && id <= SelectedOnly) enablePageRange(page);
}

int finishWizard(const Dialog& page, int notification) {
  if (notification != PageFinish) return 0;
  std::optional<PageRange>& pages = chosenPictures().pages;
  pages.reset();
  if (page.item(SelectedOnly).checked() == 1) return 0;
  pages = readPageRange(page);
  return pages ? 0 : 1;
}

// ---- From picture to picture

enum Item : int {
  Message = -1,
  SelectedObject = -10,
  ObjectsInBox = -11,
  WillBePicture = -12,
  Automatic = 100,
  Gif = 101,
  Jpeg = 102,
  AlternativeText = 200,
};

struct PictureWalk {
  ObjectId shown;                 // in a group only that is selected
  PageNumber page;                // the one that it has come to
  std::deque<ObjectId> pictures;  // on that page and still to be shown
  UserView before;
};

const OverlapGroup* boxWith(const std::vector<OverlapGroup>& groups, const PageObject& object) {
  const auto holdsIt = [&object](const OverlapGroup& group) {
    return group.framed && std::ranges::find(group.objects, object.id, &PageObject::id) != group.objects.end();
  };
  const auto found = std::ranges::find_if(groups, holdsIt);
  return found == groups.end() ? nullptr : &*found;
}

// Objects in one red box become one picture.
std::deque<ObjectId> picturesOfPage() {
  const std::vector<OverlapGroup> groups = overlapGroups();
  std::deque<ObjectId> pictures;
  std::set<const OverlapGroup*> seen;
  for (const PageObject& object : shownList()->objects) {
    const OverlapGroup* box = boxWith(groups, object);
    if (WillExportAsPicture(object) && (!box || seen.insert(box).second)) pictures.push_back(object.id);
  }
  return pictures;
}

void showProperties(const Dialog& dialog, PageObject& object) {
  dialogState<PictureWalk>(dialog).shown = object.id;
  const std::vector<OverlapGroup> groups = overlapGroups();
  const OverlapGroup* box = boxWith(groups, object);
  const Rect picture = box ? box->bounds : GetObjectBounds(&object);
  moveBeside(dialog, picture);
  const std::string what = dialog.item(box ? ObjectsInBox : SelectedObject).text();
  dialog.item(Message).setText(fillPattern(dialog.item(WillBePicture).text(), {what}));
  const HyperlinkRecord* properties = FindWebProperties(object, false);
  const std::uint32_t flags = properties ? properties->webFlags : 0;
  dialog.item(AlternativeText).setText(properties ? properties->alternativeText : std::string());
  dialog.checkRadio(Automatic, Jpeg,
                    flags & HyperlinkRecord::SaveAsGif    ? Gif
                    : flags & HyperlinkRecord::SaveAsJpeg ? Jpeg
                                                          : Automatic);
}

// False: there is none any more.
bool showNextPicture(const Dialog& dialog) {
  PictureWalk& walk = dialogState<PictureWalk>(dialog);
  EndObjectEdit();
  while (walk.pictures.empty()) {
    if (walk.page == chosenPictures().pages->last || !GoToObject(++walk.page, VisitMode::Command)) return false;
    walk.pictures = picturesOfPage();
  }
  const ObjectId next = walk.pictures.front();
  walk.pictures.pop_front();
  if (!GoToStoryOrPage({.object = next, .page = walk.page})) return showNextPicture(dialog);
  showProperties(dialog, *FindPageObject(next));
  return true;
}

void endWalk(const Dialog& dialog) {
  ShowMessageId(StringId::WebPicturePropertiesWizardFinished, BoxOk | BoxInformation);
  dialog.close(DialogOk);
}

bool openProperties(const Dialog& dialog) {
  const std::optional<PageRange>& pages = chosenPictures().pages;
  PageObject* selected = selectedRecord();
  if (!pages) {
    showProperties(dialog, *selected);
    return true;
  }
  dialogState<PictureWalk>(dialog) = {.page = pages->first - 1, .before = userView()};
  if (!showNextPicture(dialog)) endWalk(dialog);
  return true;
}

void keepProperties(const Dialog& dialog) {
  const std::string text = textForFiles(dialog.item(AlternativeText).text());
  const int format = dialog.checkedRadio(Automatic, Jpeg);
  EditStep step(StringId::UndoPictureEdit);
  PageObject* object = FindPageObject(dialogState<PictureWalk>(dialog).shown);
  const bool isAsEver = text.empty() && format == Automatic;
  if (!object || (isAsEver && !FindWebProperties(*object, false))) return;
  step.touch(*object);
  const std::vector<OverlapGroup> groups = overlapGroups();
  if (const OverlapGroup* box = boxWith(groups, *object)) {  // the first in it keeps the properties of all
    for (PageObject* member : box->objects) step.touch(*member);
  }
  HyperlinkRecord* properties = FindWebProperties(*object, true);
  if (!properties) return;
  properties->alternativeText = text;
  properties->webFlags &= ~HyperlinkRecord::PictureFlags;
  properties->webFlags |= HyperlinkRecord::PictureProperties;
  if (format == Gif) properties->webFlags |= HyperlinkRecord::SaveAsGif;
  if (format == Jpeg) properties->webFlags |= HyperlinkRecord::SaveAsJpeg;
}

void handleProperties(const Dialog& dialog, int id, int notification) {
  if (notification != Clicked) return;
  if (id == DialogCancel) return dialog.close(DialogCancel);
  if (id != DialogOk) return;
  keepProperties(dialog);
  if (!chosenPictures().pages) return dialog.close(DialogOk);
  if (!showNextPicture(dialog)) endWalk(dialog);
}

void closeProperties(const Dialog& dialog) {
  if (chosenPictures().pages) goBackTo(dialogState<PictureWalk>(dialog).before);
}

void setPictureProperties() {
  if (RunPropertySheet(SheetId::PictureProperties, 0) == WizardFinished)
    RunModalDialog(mainWindowParts().window, DialogId::WebPictureProperties);
}

}  // namespace

void registerPictureProperties() {
  registerDialogs({DialogId::WebPicturePropertiesWizard},
                  {.opening = openWizard, .command = choosePages, .page = finishWizard});
  registerDialogs({DialogId::WebPictureProperties},
                  {.opening = openProperties, .command = handleProperties, .closed = closeProperties});
  addCommands({{CommandId::WebPictureProperties, setPictureProperties}});
}

}  // namespace fv
