#include "web/links/hyperlinks_dialog.h"

#include <algorithm>
#include <utility>

#include "exchange/files/file_dialog.h"
#include "frame/dialog_kit/dialog_registry.h"
#include "model/doors.h"
#include "model/frames/frame_pages.h"
#include "model/objects/object_queries.h"
#include "model/picture_entries.h"
#include "model/publication.h"
#include "platform/desktop/windows/event_loop.h"
#include "platform/files/trimmed.h"
#include "shared/dialog_ids.h"
#include "shared/dialog_items.h"
#include "shared/message_boxes.h"
#include "shared/paths.h"
#include "shared/program_hub.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "shared/value_scope.h"
#include "shared/web_addresses.h"
#include "textedit/caret/caret_editing.h"
#include "textedit/edit_step.h"
#include "textedit/looks/story_links.h"
#include "textedit/objects/object_editing.h"
#include "web/links/link_histories.h"

namespace fv {

namespace {

enum Item : int {
  Browse = 3,
  Remove = 4,
  Explanation = 102,
  FirstKind = 100,
  LastKind = 130,
  Address = 300,
  Pages = 310,
  MailAddress = 320,
  Path = 330,
};

struct KindRow {
  int button;
  HyperlinkKind kind;
  int value;  // its label has the negative number, its hint the next one
  StringId empty;
};
constexpr KindRow Kinds[] = {{FirstKind, HyperlinkKind::InternetPage, Address, StringId::AddressSpecifiedDoesNot},
                             {110, HyperlinkKind::Page, Pages, {}},
                             {120, HyperlinkKind::Mail, MailAddress, StringId::EMailAddressSpecified},
                             {LastKind, HyperlinkKind::File, Path, StringId::EnterValidFilename}};

// Set while the Manager asks; else the dialog is about the selection.
struct AskedLink {
  HyperlinkRecord* link = nullptr;
};
HyperlinkRecord*& askedLink() { return session().part<AskedLink>().link; }

// ---- The selection

// An object's own link, which a text has beside those of its words.
HyperlinkRecord* linkOfObject() {
  PageObject* object = editedText() ? nullptr : selectedRecord();
  return object ? FindHyperlink(object->hyperlinkId) : nullptr;
}

bool leadsSomewhere(const HyperlinkRecord* link) { return link && link->linkKind != HyperlinkKind::None; }

bool holdsWords() {
  const PageObject* object = selectedRecord();
  return object && object->isText() && !leadsSomewhere(linkOfObject());
}

HyperlinkRecord* linkOfSelection() {
  if (!holdsWords()) return linkOfObject();
  const StoryLink words = FindTextHyperlink();
  return words.empty() ? nullptr : FindHyperlink(words.front().link);
}

// Why it can have no link.
StringId refusal() {
  const PageObject* object = selectedRecord();
  if (!object) return StringId::NoObjectCurrentlySelected;
  if (hasTextCaret()) return FindTextHyperlink().empty() ? StringId::RegionCurrentTextObject : StringId{};
  if (object->isGroup()) return StringId::SelectedObjectEitherGroup;
  const PictureEntry* picture = pictureEntryOf(object);
  const bool isMarquee = picture && picture->pictureType == PictureTypeCode::Marquee;
  const bool cannot = object->as<LineData>() || IsPageBox(object) || HasLinkedObject(object) || isMarquee;
  return cannot ? StringId::CurrentObjectTypeCannot : StringId{};
}

bool linkWords(EditStep& step, const HyperlinkRecord& target) {
  const StoryLink words = FindTextHyperlink();
  for (const LinkedWords& each : words) {
    if (HyperlinkRecord* link = FindHyperlink(each.link)) leadTo(*link, target);
  }
  return !words.empty() || LinkSelectedText(step, target);
}

bool linkObject(EditStep& step, const HyperlinkRecord& target) {
  PageObject* object = selectedRecord();
  step.touch(*object);
  if (HyperlinkRecord* link = FindHyperlink(object->hyperlinkId)) {
    leadTo(*link, target);
    return true;
  }
  object->hyperlinkId = 0;
  return LinkSelectedObject(AddHyperlink(target));
}

bool linkSelection(const HyperlinkRecord& target) {
  EditStep step(StringId::UndoInternetLinkEdit);
  const bool linked = holdsWords() ? linkWords(step, target) : linkObject(step, target);
  if (!linked) step.takeBack();
  return linked;
}

void unlinkSelection() {
  EditStep step(StringId::UndoInternetLinkEdit);
  if (holdsWords()) return UnlinkText(step, FindTextHyperlink());
  PageObject* object = selectedRecord();
  step.touch(*object);
  ReleaseHyperlink(object->hyperlinkId, HyperlinkUse::Link, object);
}

// ---- What was entered

const KindRow& chosenKind(const Dialog& dialog) {
  return *std::ranges::find(Kinds, dialog.checkedRadio(FirstKind, LastKind), &KindRow::button);
}

std::string addressFrom(HyperlinkKind kind, std::string text) {
  if (kind == HyperlinkKind::InternetPage) return completeWebAddress(std::move(text));
  text = trimmed(std::move(text));
  if (kind == HyperlinkKind::Mail && sameText(text.substr(0, 7), "mailto:")) text.erase(0, 7);
  return text;
}

std::optional<HyperlinkRecord> enteredLink(const Dialog& dialog) {
  const KindRow& row = chosenKind(dialog);
  const Control value = dialog.item(row.value);
  HyperlinkRecord link{.linkKind = row.kind};
  if (row.kind == HyperlinkKind::Page) {
    link.targetPage = PageIndexFromNumber(openPublication()->pages, PageNumber(value.selected() + 1));
    return link;
  }
  link.target = addressFrom(row.kind, value.text());
  if (!link.target.empty()) {
    openPublication()->barredLinks.erase(link.target);  // who chooses a file may see it
    return link;
  }
  ShowMessageId(row.empty, BoxOk | BoxWarning, {}, dialog.window());
  value.focus();
  return std::nullopt;
}

// ---- The dialog

void ShowHyperlinkKind(const Dialog& dialog, const KindRow& chosen) {
  for (const KindRow& row : Kinds) {
    for (const int item : {row.value, -row.value}) dialog.item(item).show(&row == &chosen);
  }
  dialog.item(Browse).show(chosen.value == Path);
  dialog.item(HintTextItem).setText(dialog.item(chosen.value + 1).text());
}

void fillLists(const Dialog& dialog) {
  static constexpr int LongestTarget = 299;
  for (const KindRow& row : Kinds) {
    if (row.kind != HyperlinkKind::Page) dialog.item(row.value).limitText(LongestTarget);
  }
  for (const std::string& address : linkHistory(HyperlinkKind::InternetPage)) dialog.item(Address).add(address);
  for (const std::string& address : linkHistory(HyperlinkKind::Mail)) dialog.item(MailAddress).add(address);
  dialog.item(Address).setText(LoadStringRes(StringId::Http));
  const int pages = openPublication()->pages.pageCount();
  for (int page = 1; page <= pages; ++page) dialog.item(Pages).add(std::to_string(page));
  dialog.item(Pages).select(0);
}

void showLink(const Dialog& dialog, const HyperlinkRecord* link) {
  const auto found = link ? std::ranges::find(Kinds, link->linkKind, &KindRow::kind) : std::end(Kinds);
  const bool exists = found != std::end(Kinds);
  const KindRow& row = exists ? *found : Kinds[0];
  const Control value = dialog.item(row.value);
  if (exists && row.kind == HyperlinkKind::Page) {
    const PageNumber page = PageNumberFromIndex(openPublication()->pages, link->targetPage);
    value.select(std::max(page.value - 1, 0));
  } else if (exists) {
    value.setText(link->target);
  }
  dialog.checkRadio(FirstKind, LastKind, row.button);
  dialog.item(Remove).enable(exists);
  ShowHyperlinkKind(dialog, row);
  value.focus();
  if (exists) return;
  // A dialog selects all as it opens, and the address goes on behind "http://".
  post([value, end = int(value.text().size())] { value.selectText(end, end); });
}

bool InitHyperlinkDialog(const Dialog& dialog) {
  const StringId reason = askedLink() ? StringId{} : refusal();
  if (reason != StringId{}) {
    ShowMessageId(reason, BoxOk | BoxWarning);
    dialog.close(DialogCancel);
    return true;
  }
  dialog.item(Explanation).setText(LoadStringRes(StringId::EnterHyperlinkObjectDrop));
  fillLists(dialog);
  showLink(dialog, askedLink() ? askedLink() : linkOfSelection());
  return false;
}

void finish(const Dialog& dialog) {
  const std::optional<HyperlinkRecord> entered = enteredLink(dialog);
  if (!entered) return;
  const HyperlinkKind kind = entered->linkKind;
  if (kind == HyperlinkKind::InternetPage || kind == HyperlinkKind::Mail) RememberLinkHistory(kind, entered->target);
  if (askedLink()) {
    leadTo(*askedLink(), *entered);
  } else if (!linkSelection(*entered)) {
    ShowMessageId(StringId::HyperlinkCouldNotCreated, BoxOk, {}, dialog.window());
  }
  dialog.close(DialogOk);
}

void browse(const Dialog& dialog) {
  FileRequest request = fileRequest(FileDialogKind::LinkToFile);
  const std::string before = dialog.item(Path).text();
  if (!before.empty()) request.folder = GetPathDirectory(before);
  request.types = {
      {fileType(StringId::HTMLFiles, "htm").name, "*.htm;*.html"},
      fileType(formatText(StringId::Files, {LoadStringRes(StringId::GIF)}), "gif"),
      {fileType(formatText(StringId::Files, {LoadStringRes(StringId::JPEG)}), "jpg").name, "*.jpg;*.jpeg"}};
  offerFilesLike(request, before);
  FileListener plain;
  const std::string path = runFileDialog(request, plain);
  if (!path.empty()) dialog.item(Path).setText(path);
}

void HyperlinkDialogProc(const Dialog& dialog, int id, int notification) {
  if (notification != Clicked) return;
  const auto kind = std::ranges::find(Kinds, id, &KindRow::button);
  if (kind != std::end(Kinds)) return ShowHyperlinkKind(dialog, *kind);
  if (id == DialogOk) return finish(dialog);
  if (id == DialogCancel) return dialog.close(id);
  if (id == Browse) return browse(dialog);
  if (id != Remove) return;
  const std::string address = addressFrom(HyperlinkKind::InternetPage, dialog.item(Address).text());
  if (chosenKind(dialog).value == Address && !address.empty())
    RememberLinkHistory(HyperlinkKind::InternetPage, address);
  if (!askedLink()) unlinkSelection();
  dialog.close(Remove);
}

}  // namespace

void leadTo(HyperlinkRecord& link, const HyperlinkRecord& target) {
  link.linkKind = target.linkKind;
  link.target = target.target;
  link.targetPage = target.targetPage;
}

LinkAnswer askForLink(const Window& owner, HyperlinkRecord& link) {
  const ValueScope asked(askedLink(), &link);
  const int answer = RunModalDialog(owner, DialogId::Hyperlinks);
  return answer == DialogOk ? LinkAnswer::Changed : answer == Remove ? LinkAnswer::Removed : LinkAnswer::Kept;
}

void registerHyperlinksDialog() {
  registerDialogs({DialogId::Hyperlinks}, {.opening = InitHyperlinkDialog, .command = HyperlinkDialogProc});
}

}  // namespace fv
