// Between our windows and the toolkit's widgets.
#pragma once

#include "platform/desktop/windows/canvas.h"
#include "platform/desktop/windows/window.h"

class QWidget;

namespace fv {

QWidget* widgetOf(const Canvas& canvas);  // controls on the canvas are its children; none for no canvas
QWidget* widgetOf(const Window& window);

Canvas canvasOf(const QWidget* widget);  // the widget itself or the nearest around it; none in a dialog
Window windowOf(QWidget* widget);        // the frame around it, also of a dialog

// The number under which the event filter learns of a control.
void setControlNumber(QWidget& control, int number);
int controlNumber(const QWidget& control);

}  // namespace fv
