#include "drawing/view/view_marks.h"

#include <algorithm>
#include <ranges>
#include <vector>

#include "shared/program_state.h"
#include "shared/session.h"

namespace fv {

namespace {
struct ViewMark {
  MarkKind kind;
  ObjectId object;
  MarkDrawer draw;
};
struct ViewMarks {
  std::vector<ViewMark> shown;
};
std::vector<ViewMark>& shownMarks() { return session().part<ViewMarks>().shown; }
}  // namespace

static auto findMark(MarkKind kind, ObjectId object) {
  return std::ranges::find_if(shownMarks(),
                              [=](const ViewMark& mark) { return mark.kind == kind && mark.object == object; });
}

void showMark(MarkKind kind, ObjectId object, MarkDrawer draw) {
  hideMark(kind, object);
  draw(programState().pageView.marks());
  shownMarks().push_back({kind, object, std::move(draw)});
}

void hideMark(MarkKind kind, ObjectId object) {
  const auto mark = findMark(kind, object);
  if (mark == shownMarks().end()) return;
  mark->draw(programState().pageView.marks());
  shownMarks().erase(mark);
}

void hideMarks(MarkKind kind) {
  const auto isMeant = [=](const ViewMark& mark) { return mark.kind == kind; };
  for (const ViewMark& mark : shownMarks() | std::views::filter(isMeant)) mark.draw(programState().pageView.marks());
  std::erase_if(shownMarks(), isMeant);
}

bool isMarkShown(MarkKind kind, ObjectId object) { return findMark(kind, object) != shownMarks().end(); }

void paintMarks(const Region& region) {
  if (shownMarks().empty()) return;  // a view without marks needs no second picture
  Surface& marks = programState().pageView.marks();
  const int level = marks.save();
  marks.clipRegion(region);
  for (const ViewMark& mark : shownMarks()) mark.draw(marks);
  marks.restore(level);
}

}  // namespace fv
