#include "web/links/hyperlink_manager.h"

#include <algorithm>

#include "frame/dialog_kit/dialog_registry.h"
#include "model/doors.h"
#include "model/pages/page_table.h"
#include "model/stories/hyperlinks.h"
#include "platform/desktop/windows/event_loop.h"
#include "shared/busy_cursor.h"
#include "shared/dialog_ids.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "text/doors.h"
#include "text/flow/reflow_queue.h"
#include "textedit/edit_step.h"
#include "textedit/looks/hyperlink_uses.h"
#include "textedit/objects/object_editing.h"
#include "web/links/hyperlinks_dialog.h"

namespace fv {

namespace {

enum Item : int { Links = 100, Modify = 101, Remove = 102, Display = 103, Details = 110 };

// The publication is changed when the dialog ends.
struct ListedLink {
  LinkUse use;
  HyperlinkRecord link;
  bool changed = false;
  bool removed = false;
};
using LinkList = std::vector<ListedLink>;
LinkList& listed(const Dialog& dialog) { return dialogState<LinkList>(dialog); }

std::string targetOf(const HyperlinkRecord& link) {
  if (link.linkKind == HyperlinkKind::Mail) return "mailto:" + link.target;
  if (link.linkKind != HyperlinkKind::Page) return link.target;
  const PageNumber page = PageNumberFromIndex(link.targetPage);
  return page.value > 0 ? formatText(StringId::PageNumbered, {page.value})
                        : std::string(LoadStringRes(StringId::PageNotFound));
}

std::string lineOf(const ListedLink& each) {
  const std::string_view kind = LoadStringRes(each.use.kind);
  const std::string target = targetOf(each.link);
  if (each.use.onPasteboard) return formatText(StringId::PasteboardLinked, {kind, target});
  if (each.use.onMaster) return formatText(StringId::MasterPageLinked, {kind, target});
  return formatText(StringId::PageLinked, {each.use.page.value, kind, target});
}

// ---- The list

int chosenLine(const Dialog& dialog) { return dialog.item(Links).selected(); }

ListedLink* chosenLink(const Dialog& dialog) {
  const int line = chosenLine(dialog);
  return line < 0 ? nullptr : &listed(dialog)[std::size_t(dialog.item(Links).data(line))];
}

void describe(const Dialog& dialog) {
  const ListedLink* link = chosenLink(dialog);
  for (const int button : {int(Display), int(Modify), int(Remove)}) dialog.item(button).enable(link);
  std::string details;
  if (dialog.item(Links).count() == 0) details = LoadStringRes(StringId::ThereNoHyperlinksWeb);
  if (link && !link->use.words.empty()) details = formatText(StringId::LinkedText, {link->use.excerpt});
  dialog.item(Details).setText(details);
}

void FillHyperlinkList(const Dialog& dialog) {
  const Control list = dialog.item(Links);
  list.clear();
  const LinkList& links = listed(dialog);
  for (std::size_t i = 0; i < links.size(); ++i) {
    if (!links[i].removed) list.add(lineOf(links[i]), std::int64_t(i));
  }
}

void choose(const Dialog& dialog, const ListedLink* link) {
  const Control list = dialog.item(Links);
  int line = list.count() - 1;
  while (line > 0 && &listed(dialog)[std::size_t(list.data(line))] != link) --line;
  list.select(line);
  describe(dialog);
}

bool InitHyperlinkManager(const Dialog& dialog) {
  const BusyScope busy;
  RunPendingReflow(ViewUpdate::Later);  // so that the words stay where they are found
  LinkList& links = listed(dialog);
  for (LinkUse& use : linkUses()) {
    const HyperlinkRecord* link = FindHyperlink(use.link);
    if (link && link->linkKind != HyperlinkKind::None) links.push_back({std::move(use), *link});
  }
  FillHyperlinkList(dialog);
  const PageObject* selected = selectedRecord();
  const auto isSelected = [&](const ListedLink& each) { return selected && each.use.object == selected->id; };
  const auto found = std::ranges::find_if(links, isSelected);
  choose(dialog, found == links.end() ? nullptr : &*found);
  dialog.item(Links).focus();
  return false;
}

// ---- What the buttons do

void remove(const Dialog& dialog, ListedLink& link) {
  const int line = chosenLine(dialog);
  link.removed = true;
  dialog.item(Links).remove(line);
  dialog.item(Links).select(std::min(line, dialog.item(Links).count() - 1));
  describe(dialog);
}

// As words on both sides of some that were taken out of a link do.
bool shareRecord(const LinkUse& a, const LinkUse& b) {
  const auto link = &LinkedWords::link;
  return a.link == b.link || std::ranges::find_first_of(a.words, b.words, {}, link, link) != a.words.end();
}

void modify(const Dialog& dialog, ListedLink& chosen) {
  HyperlinkRecord link = chosen.link;
  const LinkAnswer answer = askForLink(dialog.window(), link);
  if (answer == LinkAnswer::Removed) return remove(dialog, chosen);
  if (answer == LinkAnswer::Kept) return;
  for (ListedLink& each : listed(dialog)) {
    if (!shareRecord(each.use, chosen.use)) continue;
    leadTo(each.link, link);
    each.changed = true;
  }
  FillHyperlinkList(dialog);
  choose(dialog, &chosen);
}

void unlinkObject(EditStep& step, const LinkUse& use) {
  ObjectList* list = GetPageObjects(use.page);
  PageObject* object = list ? list->objects.find(use.object) : nullptr;
  if (!object) return;
  step.touch(*object);
  ReleaseHyperlink(use.link, HyperlinkUse::Link, object);
}

void FinishHyperlinkUses(const LinkList& links) {
  if (std::ranges::none_of(links, [](const ListedLink& each) { return each.changed || each.removed; })) return;
  const BusyScope busy;
  EditStep step(StringId::UndoInternetLinksModifications);
  StoryLink removedWords;
  for (const ListedLink& each : links) {
    if (each.removed && each.use.words.empty()) unlinkObject(step, each.use);
    if (each.removed) removedWords.insert(removedWords.end(), each.use.words.begin(), each.use.words.end());
    if (!each.changed || each.removed) continue;
    if (each.use.words.empty()) leadTo(*FindHyperlink(each.use.link), each.link);
    for (const LinkedWords& words : each.use.words) leadTo(*FindHyperlink(words.link), each.link);
  }
  UnlinkText(step, std::move(removedWords));
}

void finish(const Dialog& dialog) {
  const LinkList links = std::move(listed(dialog));
  dialog.close(DialogOk);
  FinishHyperlinkUses(links);
}

void ShowHyperlinkUse(const LinkUse& use) {
  if (GoToStoryOrPage(use.place)) selectLink(use.words);
}

void HyperlinkManagerProc(const Dialog& dialog, int id, int notification) {
  if (id == Links && notification == Chosen) return describe(dialog);
  const bool shows = id == Links && notification == DoubleClicked;
  if (!shows && notification != Clicked) return;
  if (id == DialogOk) return finish(dialog);
  if (id == DialogCancel) return dialog.close(id);
  ListedLink* link = chosenLink(dialog);
  if (!link) return;
  if (id == Modify) return modify(dialog, *link);
  if (id == Remove) return remove(dialog, *link);
  if (!shows && id != Display) return;
  const LinkUse use = link->use;
  finish(dialog);
  post([use] { ShowHyperlinkUse(use); });  // once the dialog is gone
}

}  // namespace

void registerHyperlinkManager() {
  registerDialogs({DialogId::HyperlinkManager}, {.opening = InitHyperlinkManager, .command = HyperlinkManagerProc});
}

}  // namespace fv
