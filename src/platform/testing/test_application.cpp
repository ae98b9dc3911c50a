#include "platform/testing/test_application.h"

#include <QApplication>
#include <QPointer>
#include <QWidget>
#include <cstdio>
#include <cstdlib>

#include "platform/desktop/application.h"
#include "platform/desktop/windows/caret.h"
#include "platform/desktop/windows/clipboard.h"
#include "platform/desktop/windows/event_loop.h"
#include "platform/desktop/windows/qt_event_loop.h"
#include "platform/desktop/windows/qt_windows.h"

namespace fv {

namespace {

// What windows without a screen can't do is no news.
void showMessage(QtMsgType, const QMessageLogContext&, const QString& text) {
  if (!text.startsWith("This plugin does not support") && !text.startsWith("QStandardPaths"))
    std::fprintf(stderr, "%s\n", qPrintable(text));
}

// Starting the toolkit costs more than most tests, so all of a process share it. It ends with the process: its own
// statics may be gone before ours.
void startToolkit() {
  static int count = 1;
  static char name[] = "test";
  static char* arguments[] = {name, nullptr};
  static Application* application = nullptr;
  if (application) return;
  ::setenv("QT_QPA_PLATFORM", "offscreen", 0);
  qInstallMessageHandler(showMessage);
  application = new Application(count, arguments);
}

}  // namespace

TestApplication::TestApplication() {
  startToolkit();
  setClipboardWatch({});
  clearClipboard();
  resetEventLoop();
}

TestApplication::~TestApplication() {
  destroyCaret();
  // One may take others with it.
  QList<QPointer<QWidget>> windows;
  for (QWidget* window : QApplication::topLevelWidgets()) windows.append(window);
  for (const QPointer<QWidget>& window : windows)
    if (window && !window->parentWidget()) delete window;
  resetEventLoop();
}

Window TestApplication::openWindow(Size size) {
  const Window window = Window::create("Test", {100, 100, 100 + size.width, 100 + size.height}, {});
  window.show();
  window.activate();
  handleWaitingEvents();
  return window;
}

}  // namespace fv
