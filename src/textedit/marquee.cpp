#include "textedit/marquee.h"

#include "model/frame_pages.h"
#include "model/object_queries.h"
#include "shared/busy_cursor.h"
#include "textedit/area_drag.h"
#include "textedit/object_editing.h"
#include "textedit/picking.h"
#include "textedit/selection_state.h"

namespace fv {

static ObjectKindCode kindOf(const PageObject& object) {
  return IsPageBox(&object) ? ObjectKindCode::Frame : object.kind;
}

bool startMarquee(bool sameKind) {
  const PageObject* selected = selectedRecord();
  const ObjectKindCode kind = sameKind && selected ? kindOf(*selected) : ObjectKindCode::None;
  startAreaDrag([kind](const Rect& area) { selectInside(area, kind); });
  return true;
}

void selectInside(const Rect& area, ObjectKindCode kind) {
  if (!shownList()) return;
  const BusyScope busy;
  const SelectionBracket bracket;
  EndObjectEdit();  // its group would stand for its members
  std::vector<PageObject*> inside;
  for (PageObject& object : shownList()->objects) {
    if (object.groupId || IsPageTextFrame(&object)) continue;
    if (kind != ObjectKindCode::None && kindOf(object) != kind) continue;
    const Rect& bounds = object.bounds;
    const bool within = bounds.left >= area.left && bounds.top >= area.top && bounds.right <= area.right &&
                        bounds.bottom <= area.bottom;
    if (within && CanToolActOnObject(&object, Tool::Pointer, ToolUse::Picking)) inside.push_back(&object);
  }
  selectObjects(inside);
}

void SelectAllObjects() { selectInside({-PasteboardLimit, -PasteboardLimit, PasteboardLimit, PasteboardLimit}); }

}  // namespace fv
