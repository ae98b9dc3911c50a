// What a press, a drag and a key do with the selected object: one record of procedures, called without a test. The
// folder that edits objects fills it; drawing and scrolling call it.
#pragma once

#include "model/object_geometry.h"
#include "shared/hook.h"
#include "shared/session.h"

namespace fv {

// Stay until an object of another kind is selected.
struct ObjectSlots {
  Hook<void()> moveModeProc;  // these three install their drag and start it
  Hook<void()> sizeModeProc;
  Hook<void()> copyModeProc;
  Hook<void(PageObject* object)> prepareKindProc;
  Hook<OwnedObject()> createKindProc;
  Hook<void(PageObject* destination, const PageObject* source)> copyKindProc;
  Hook<void(PageObject* live, PageObject* listObject)> linkKindProc;
  Hook<void(PageObject* object)> finishKindProc;  // after the last of several keyboard steps
  Hook<void(OwnedObject object)> freeKindProc;
  Hook<void(PageObject* object)> showKindProc;  // caret or highlight of a text
  Hook<void(PageObject* object)> hideKindProc;
  Hook<void(PageObject* object)> drawObjectProc;
  Hook<void(PageObject* object)> drawMarksProc;  // handles and frame, as a mark
  Hook<void(PageObject* object)> showFeedbackProc;
  Hook<void(PageObject* object)> hideFeedbackProc;
  Hook<void(PageObject* object)> drawBitmapProc;  // into the picture that is moved with the pointer
  Hook<void(PageObject* object, DragParams& value)> kindValueGetter;
  Hook<void(PageObject* group)> groupMemberMover;
};

// Installed all at once by each drag.
struct DragSlots {
  Hook<void()> dragStepProc;  // each move of the pointer and each keyboard step
  Hook<void()> dragEndProc;
  Hook<void()> dragDoubleProc;  // a double click while the drag runs
  Hook<void()> dragRightProc;
  Hook<void()> dragCancelProc;
  Hook<void(DragParams& change)> dragChangeProc;
  Hook<void(PageObject* object, DragParams& value)> dragValueGetter;
  Hook<bool(DragParams& value)> snapProc;  // whether it was moved
  Hook<bool(const DragParams& a, const DragParams& b)> differProc;
  Hook<void(ChangeMode mode, PageObject* object, const DragParams& value)> dragValueSetter;
  Hook<void(ChangeMode mode, const DragParams& value)> trackProc;  // of marks, guides and points
  Hook<void(int state)> drawMarkProc;
  Hook<void(int state)> eraseMarkProc;
  Hook<void()> showExtraProc;  // second feedback while the pointer is hidden
  Hook<void()> hideExtraProc;
  Hook<void()> beforeReleaseProc;
  Hook<void()> releaseActionProc;
  Hook<void()> cancelActionProc;
  Hook<void()> afterCreationProc;  // the first corner of a new object stands
};

struct KeyboardSteps {
  int deadZone = 0;  // pixels
  int repeatDelay = 0;
  int first = 0;  // changes of the value
  int later = 0;
  int fast = 0;
};

struct InteractionMode {
  ObjectSlots object;
  DragSlots drag;
  KeyboardSteps steps;
};

inline InteractionMode& interactionMode() { return session().part<InteractionMode>(); }

}  // namespace fv
