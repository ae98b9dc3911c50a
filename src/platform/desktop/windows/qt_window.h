// What stands behind a Window handle: a frame of ours, or the widget of a dialog.
#pragma once

#include <QPointer>
#include <QWidget>
#include <memory>

#include "platform/desktop/windows/qt_windows.h"

namespace fv {

struct WindowState {
  static std::shared_ptr<WindowState> of(const Window& window);

  QPointer<QWidget> widget;
  std::shared_ptr<const WindowHandlers> handlers = std::make_shared<WindowHandlers>();
  Canvas content;
  Rect normalPlace;
  std::uint32_t number = 0;
  bool dead = false;
};

std::uint32_t numberForWindow();  // a new one, known to all programs of this user
void stopMessages();              // from other programs, with the toolkit
// The window of that number; none when it is gone.
Window windowOfNumber(std::uint32_t number);

}  // namespace fv
