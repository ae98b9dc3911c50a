// Controls that stand on a canvas, as in bars: made and placed one by one, else like those of a dialog.
#pragma once

#include "platform/control.h"
#include "platform/dialog_description.h"

namespace fv {

class Canvas;
struct KeyEvent;

class HostedListener {
 public:
  virtual ~HostedListener() = default;
  virtual void command(Control, int /*notification*/) {}
  virtual void step(Control, int /*steps*/) {}  // as in a dialog; the control is the one beside the arrows
  // Before the control sees the key. True: it doesn't.
  virtual bool key(Control, const KeyEvent&) { return false; }
};

// Hidden until it is placed and shown. The listener must live as long as the canvas or the control.
Control createHosted(Canvas& canvas, const ControlDescription& description, HostedListener& listener);
void placeHosted(Control control, const Rect& rect);
void destroyHosted(Control control);  // nothing more is heard of it, also when it is asked to go from its own command

// The control of that number on the canvas; the first one made when there are several.
Control hostedControl(const Canvas& canvas, int id);

}  // namespace fv
