#include "bars/bar.h"

#include <algorithm>

#include "bars/editor_bars.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

Bars& bars() { return session().part<Bars>(); }
EditorBars& editorBars() { return session().part<EditorBars>(); }

template <class Test>
static BarRef firstBar(Test test) {
  const auto found = std::ranges::find_if(bars().all, test);
  return found == bars().all.end() ? nullptr : *found;
}

BarRef barOf(BarSlot slot) {
  return firstBar([slot](const BarRef& bar) { return bar->slot == slot; });
}

BarRef barOf(int id) {
  return firstBar([id](const BarRef& bar) { return bar->id == id; });
}

BarRef barCalled(std::string_view title) {
  return firstBar([title](const BarRef& bar) { return sameText(bar->title, title); });
}

int freeBarId() {
  int id = 100;
  while (barOf(id)) ++id;
  return id;
}

std::string freeBarTitle() {
  for (int number = 1;; ++number) {
    std::string title = std::string(LoadStringRes(StringId::Toolbar)) + std::to_string(number);
    if (!barCalled(title)) return title;
  }
}

}  // namespace fv
