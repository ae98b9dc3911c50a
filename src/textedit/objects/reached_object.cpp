#include "textedit/objects/reached_object.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "drawing/page_marks.h"
#include "drawing/shapes/mark_shape.h"
#include "drawing/view/view_mapping.h"
#include "drawing/view/view_marks.h"
#include "drawing/view/view_scroll.h"
#include "model/doors.h"
#include "model/shown_page.h"
#include "platform/desktop/desktop.h"
#include "shared/session.h"
#include "textedit/drags/marquee.h"
#include "textedit/objects/object_editing.h"
#include "textedit/objects/touched_page.h"

namespace fv {

namespace {
struct Reached {
  ObjectId object;
};
ObjectId& reached() { return session().part<Reached>().object; }
}  // namespace

std::vector<PageObject*> reachableObjects() {
  std::vector<PageObject*> all = selectableObjects();
  const std::vector<PageObject*> selected = selectedObjects();
  if (selected.size() > 1) {
    std::erase(all, selectedRecord());
    all.insert(all.end(), selected.begin(), selected.end());
    std::vector<PageObject*> inOrder;
    for (PageObject& object : shownList()->objects) {
      if (std::ranges::find(all, &object) != all.end()) inOrder.push_back(&object);
    }
    all = std::move(inOrder);
  }
  const std::vector<PageObject*> beside = selectableBeside();
  all.insert(all.end(), beside.begin(), beside.end());
  return all;
}

static PageObject* onPageBeside(ObjectId id) {
  const std::vector<PageObject*> beside = selectableBeside();
  const auto found = std::ranges::find(beside, id, &PageObject::id);
  return found == beside.end() ? nullptr : *found;
}

static void reach(PageObject& object) {
  static constexpr int Gap = 10, Width = 3;  // outside the handles, in pixels
  leaveReachedObject();
  reached() = object.id;
  scrollToRect(object.bounds);
  showMark(MarkKind::Reached, NoObject, [bounds = object.bounds](Surface& marks) {
    const Rect area = DocToScreenRect(bounds);
    MarkShape shape;
    shape.addFrame({area.left - Gap, area.top - Gap, area.right + Gap, area.bottom + Gap}, Width, pageMarks.selection);
    shape.draw(marks);
  });
}

static PageObject* reachable(ObjectId id) {
  PageObject* here = id == NoObject ? nullptr : FindPageObject(id);
  return here || id == NoObject ? here : onPageBeside(id);
}

PageObject* reachedObject() { return reachable(reached()); }

void leaveReachedObject() {
  if (std::exchange(reached(), NoObject) != NoObject) hideMark(MarkKind::Reached);
}

void reachNextObject(bool back) {
  if (!shownList()) return;
  std::vector<PageObject*> all = reachableObjects();
  if (all.empty()) return beep();
  if (back) std::ranges::reverse(all);
  const PageObject* from = reachedObject();
  if (!from && !selectedObjects().empty()) from = selectedObjects().back();
  const auto found = std::ranges::find(all, from);
  reach(found == all.end() || found + 1 == all.end() ? *all.front() : **(found + 1));
}

void toggleReachable(ObjectId id) {
  if (PageObject* there = onPageBeside(id)) {
    selectedRecord() ? takeAlong({there}) : goToOtherPageInView(PageNumberOfList(listOf(there)));
  }
  ToggleObjectInSelection(FindPageObject(id));
}

bool toggleReachedObject() {
  const ObjectId id = reached();
  if (!reachedObject()) return false;
  toggleReachable(id);
  if (PageObject* object = reachable(id)) reach(*object);
  return true;
}

}  // namespace fv
