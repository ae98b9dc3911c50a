#include <QLayout>
#include <QMenuBar>

#include "platform/menu.h"
#include "platform/qt_windows.h"
#include "platform/window.h"

namespace fv {

void Window::setMenuBar(MenuBar& menus) const {
  QWidget* widget = widgetOf(*this);
  if (!widget || !widget->layout()) return;
  QWidget* before = widget->layout()->menuBar();
  widget->layout()->setMenuBar(menus.createWidget(widget));
  if (before) before->deleteLater();
}

}  // namespace fv
