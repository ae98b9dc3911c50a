#include "platform/desktop/dialogs/tab_stops.h"

#include <QWidget>

#include "platform/desktop/windows/canvas.h"
#include "platform/desktop/windows/qt_windows.h"

namespace fv {

void setTabStop(const Canvas& canvas, bool stop) {
  if (QWidget* widget = widgetOf(canvas)) widget->setFocusPolicy(stop ? Qt::TabFocus : Qt::NoFocus);
}

}  // namespace fv
