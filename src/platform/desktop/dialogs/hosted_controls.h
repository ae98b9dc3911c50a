// Controls that stand on a canvas, as in bars: made and placed one by one, else like those of a dialog.
#pragma once

#include "platform/desktop/dialogs/control.h"
#include "platform/desktop/dialogs/dialog.h"
#include "platform/desktop/windows/canvas.h"

namespace fv {

class HostedListener {
 public:
  virtual ~HostedListener() = default;
  virtual void command(Control, int /*notification*/) {}
  // As in a dialog, of the control that has the arrows. False: the number in the field moves by one.
  virtual bool step(Control, int /*steps*/) { return false; }
  virtual void scroll(Control, ScrollStep, int /*position*/) {}
  virtual void paint(Control, Surface&) {}
  // Before the control learns of it. True: it doesn't.
  virtual bool key(Control, const KeyEvent&) { return false; }
  virtual void pressed(Control) {}
  virtual bool contextMenu(Control, Point /*onScreen*/) { return false; }
  // The mouse pulls at its picture, with the left button down.
  virtual void pictureDragged(Control) {}
};

// Hidden until it is shown. A field of values begins with the icon that the description names. The listener must live
// as long as the control.
Control createHosted(const Canvas& canvas, const ControlDescription& description, HostedListener& listener);
void placeHosted(const Control& control, const Rect& place);
// Nothing more is heard of it, also when it is asked to go in the middle of its own command.
void destroyHosted(const Control& control);

// All that stand on the canvas, in the order in which they were made; and the first with that number.
std::vector<Control> hostedControls(const Canvas& canvas);
Control hostedControl(const Canvas& canvas, int id);

}  // namespace fv
