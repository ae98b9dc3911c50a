#include "textedit/objects/going_to_objects.h"

#include "docfile/doors.h"
#include "drawing/view/view_area.h"
#include "drawing/view/view_mapping.h"
#include "drawing/view/view_zoom.h"
#include "model/doors.h"
#include "model/frames/frame_page_in_force.h"
#include "model/objects/groups.h"
#include "model/pages/master_sides.h"
#include "model/pages/page_visits.h"
#include "shared/command_ids.h"
#include "shared/message_boxes.h"
#include "shared/program_hub.h"
#include "shared/string_ids.h"
#include "textedit/objects/object_editing.h"
#include "textedit/selection_state.h"

namespace fv {

StoryOrObject placeOf(const PageObject& object) {
  if (const FramePageId frame = framePageOf(&object); isFrame(frame)) return {.frame = frame};
  const bool onMaster = repeatsOnPages(&object);
  return {.object = object.id,
          .page = GetObjectPage(&object),
          .master = onMaster ? GetMasterPageSide(&object) : MasterView::Page};
}

static PageObject* show(const StoryOrObject& place) {
  if (isFrame(place.frame)) {
    const PageObject* box = boxOfFrame(place.frame);
    const MasterView side = GetMasterPageSide(box);
    if (box && side != viewWords().masterView) GoToMasterView(side, GetObjectPage(box));
    SwitchToPage(place.frame, SwitchFlags::EvenWhenSelected | SwitchFlags::WholeFrame);
    return PageBoxItem(place.frame);
  }
  if (place.master != viewWords().masterView) {
    GoToMasterView(place.master, place.page);
  } else if (place.page && !GoToObject(place.page, VisitMode::User)) {
    return nullptr;
  }
  return FindPageObject(place.object);
}

bool GoToStoryOrPage(const StoryOrObject& place, bool edit) {
  const bool redraw = SetRedrawState(false);
  const SelectionBracket bracket;
  EndObjectEdit();
  PageObject* object = show(place);
  PageObject* group = outermostGroup(object);
  if (object) {
    EditTextObject(group ? group : object);
    ZoomOnObject(group ? group : object, 0, ZoomObjectFlags::Centre | ZoomObjectFlags::OnlyWhenHidden);
  }
  SetRedrawState(redraw);
  RefreshPageView(ViewRefresh::Now);
  if (!object || !edit) return object;
  if (group) {
    ShowMessageId(StringId::StoryCurrentlyGroupEdit, BoxOk | BoxWarning);
  } else {
    DispatchMenuCommand(CommandId::EditTextUnasked);
  }
  return true;
}

UserView userView() {
  const PageObject* selected = selectedRecord();
  return {.page = shownPage().number,
          .master = viewWords().masterView,
          .selected = selected ? selected->id : NoObject,
          .zoom = viewMapping().zoom,
          .zoomCommand = viewArea().currentZoomCommand,
          .origin = viewMapping().origin};
}

void goBackTo(const UserView& view) {
  const bool redraw = SetRedrawState(false);
  if (!GoToStoryOrPage({.object = view.selected, .page = view.page, .master = view.master}))
    GoToObject(view.page, VisitMode::User);
  viewArea().currentZoomCommand = view.zoomCommand;
  SetZoom(view.zoom, view.origin);
  SetRedrawState(redraw);
  RefreshPageView(ViewRefresh::Later);
}

}  // namespace fv
