#include "textedit/mark_drags.h"

#include "drawing/ruler_marks.h"
#include "drawing/view_scroll.h"
#include "model/edit_state.h"
#include "shared/busy_cursor.h"
#include "shared/program_hub.h"
#include "shared/program_state.h"
#include "textedit/interaction_mode.h"

namespace fv {

namespace {
struct MarkDragState {
  DragParams start;
  bool scrolls = false;
};
MarkDragState& markDrag() { return session().part<MarkDragState>(); }
constexpr int Mark = 90;  // what the slots that draw and erase it are told
}  // namespace

// The mark goes by the pointer's way since the press, so a limit that held it back leaves no distance behind.
static void track() {
  const DragSlots& slots = interactionMode().drag;
  const ToolState& tool = toolState();
  const DragParams& start = markDrag().start;
  DragParams value{start.rotation, start.x + tool.currentPoint.x - tool.pressPoint.x,
                   start.y + tool.currentPoint.y - tool.pressPoint.y};
  slots.snapProc(value);
  slots.trackProc(ChangeMode::Set, value);
}

static void step() {
  interactionMode().drag.eraseMarkProc(Mark);
  track();
  const bool scrolls = markDrag().scrolls && (viewWords().interfaceWord & InterfaceOptions::Autoscroll);
  if (scrolls) AutoScrollPageView(std::nullopt, AutoScrollFlags::AtPointer);
  interactionMode().drag.drawMarkProc(Mark);
}

// The slots may start another interaction, so everything is as before when they run.
static void finish(Hook<void()> action) {
  ToolState& tool = toolState();
  interactionMode().drag.eraseMarkProc(Mark);
  programState().pageView.releaseCapture();
  tool.interactionRunning = 0;
  tool.currentCommandId = CurrentOperation::None;
  InstallTextFrameMode();
  action();
  UpdateRulerLayout();
  UpdateCursorShape();
  SetStatusPrompt(IdlePrompt);
}

static void release() {
  track();
  finish(interactionMode().drag.releaseActionProc);
}
static void cancel() { finish(interactionMode().drag.cancelActionProc); }

void BeginTrackingDrag(MarkDrag drag) {
  ToolState& tool = toolState();
  markDrag() = {.start = {}, .scrolls = drag.scrolls};
  tool.currentCommandId = drag.command;
  tool.interactionRunning = 1;
  drag.slots.dragStepProc = step;
  drag.slots.dragEndProc = release;
  drag.slots.dragCancelProc = cancel;
  interactionMode().drag = std::move(drag.slots);
  programState().pageView.capture();
  SetCursorShape(drag.pointer);
  interactionMode().drag.dragValueGetter(nullptr, markDrag().start);
  interactionMode().drag.drawMarkProc(Mark);
  UpdateRulerLayout();
}

}  // namespace fv
