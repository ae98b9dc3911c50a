#include "dialogs/start/page_size_list.h"

#include <algorithm>

#include "dialogs/pages/add_page.h"
#include "frame/dialog_kit/dialog_registry.h"
#include "frame/dialog_kit/wizard_runner.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

namespace {

enum Item : int {
  OrientationLabel = -1,
  Tall = 101,
  Wide = 102,
  AddOrEdit = 2000,
  Delete = 2001,
  Sizes = 6000,
};

struct PageSizeList {
  PublishingMode mode{};
  PageSizeEntry unnamed;  // what "Custom" stands for
};
PageSizeList& stateOf(const Dialog& page) { return dialogState<PageSizeList>(page); }

bool isOwn(const PageSizeEntry& entry) { return entry.code == CustomPage; }

void fill(const Dialog& page, const std::string& selected) {
  const Control list = page.item(Sizes);
  const PageSizeList& state = stateOf(page);
  list.clear();
  const auto add = [&](const PageSizeEntry& entry) {
    const bool web = entry.flags & WebPageSize;
    if (!(entry.flags & BuiltInPageSize) && web == (state.mode == PublishingMode::Web)) list.add(entry.name);
  };
  for (const bool own : {false, true}) {
    for (const PageSizeEntry& entry : pageSizes()) {
      if (isOwn(entry) == own) add(entry);
    }
  }
  if (state.unnamed.width > 0) list.add(LoadStringRes(StringId::CustomScheme), 1);
  list.select(std::max(list.find(selected), 0));
  page.item(Delete).enable(IsUserPageSize(list.entry(list.selected())));
}

// A size of the user's own lies as it was made.
void followChoice(const Dialog& page) {
  const PageSizeEntry size = chosenPageSize(page).size;
  page.item(Delete).enable(IsUserPageSize(size.name));
  if (isOwn(size)) page.checkRadio(Tall, Wide, size.width > size.height ? Wide : Tall);
}

void addOrEdit(const Dialog& page) {
  const std::string name = addPageSize(page.window(), chosenPageSize(page).size);
  if (name.empty()) return;
  fill(page, name);
  followChoice(page);
}

void deleteChosen(const Dialog& page) {
  const Control list = page.item(Sizes);
  const int place = list.selected();
  DeletePageSize(list.entry(place));
  list.remove(place);
  list.select(std::min(place, list.count() - 1));
  followChoice(page);
}

}  // namespace

void listPageSizes(const Dialog& page, PublishingMode mode, const FirstPage& selected) {
  const Control list = page.item(Sizes);
  if (list.count() > 0 && stateOf(page).mode == mode) return fill(page, list.entry(list.selected()));
  const bool unnamed = selected.size.flags & BuiltInPageSize;
  stateOf(page) = {mode, unnamed ? selected.size : PageSizeEntry()};
  fill(page, unnamed ? std::string(LoadStringRes(StringId::CustomScheme)) : selected.size.name);
  page.checkRadio(Tall, Wide, selected.wide ? Wide : Tall);
  for (const int item : {int(OrientationLabel), int(Tall), int(Wide)}) {
    page.item(item).show(mode == PublishingMode::Paper);
  }
}

void hearPageSizeList(const Dialog& page, int id, int notification) {
  if (id == Sizes && notification == Chosen) followChoice(page);
  if (id == Sizes && notification == DoubleClicked) goOn(page);
  if (notification != Clicked) return;
  if (id == AddOrEdit) addOrEdit(page);
  if (id == Delete) deleteChosen(page);
}

FirstPage chosenPageSize(const Dialog& page) {
  const Control list = page.item(Sizes);
  const int place = list.selected();
  const PageSizeEntry& unnamed = stateOf(page).unnamed;
  const bool isUnnamed = place < 0 || list.data(place) == 1;
  return {isUnnamed ? unnamed : GetPageSize(list.entry(place)).value_or(unnamed),
          page.checkedRadio(Tall, Wide) == Wide};
}

}  // namespace fv
