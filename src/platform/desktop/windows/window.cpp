#include "platform/desktop/windows/window.h"

#include <QApplication>
#include <QCloseEvent>
#include <QIcon>
#include <QKeyEvent>
#include <QMenuBar>
#include <QPixmap>
#include <QScreen>
#include <QVBoxLayout>
#include <QVariant>
#include <QWindow>
#include <algorithm>

#include "platform/desktop/windows/event_loop.h"
#include "platform/desktop/windows/menu.h"
#include "platform/desktop/windows/qt_canvas.h"
#include "platform/desktop/windows/qt_event_loop.h"
#include "platform/desktop/windows/qt_window.h"
#include "platform/graphics/pixels/qt_values.h"

namespace fv {

namespace {

constexpr const char* StateProperty = "fvWindow";
constexpr const char* ControlProperty = "fvControl";

std::vector<std::weak_ptr<WindowState>>& frames() {
  static std::vector<std::weak_ptr<WindowState>> all;
  return all;
}

// A window that waits for one that it owns brings that one forward. Not every desktop keeps it in front by itself.
void showAwaited(const QWidget& owner) {
  if (owner.isEnabled()) return;
  for (const auto& frame : frames()) {
    const std::shared_ptr<WindowState> state = frame.lock();
    const bool isShown = state && !state->dead && state->widget && state->widget->isVisible();
    if (isShown && state->widget->parentWidget() == &owner) return Window(state).activate();
  }
}

// A window with a frame of the desktop's.
class FrameWidget : public QWidget {
 public:
  explicit FrameWidget(QWidget* owner) : QWidget(owner, Qt::Window) {
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    setFocusPolicy(Qt::TabFocus);  // it takes the focus when it is activated, not from clicks
  }

  std::shared_ptr<WindowState> state = std::make_shared<WindowState>();

  void tell(std::function<void(const WindowHandlers&)> what) {
    runInOrder([own = state, what = std::move(what)] {
      const std::shared_ptr<const WindowHandlers> handlers = own->handlers;
      if (!own->dead) what(*handlers);
    });
  }

 protected:
  bool event(QEvent* event) override {
    switch (event->type()) {
      case QEvent::Resize:
      case QEvent::Move:
      case QEvent::WindowStateChange:
        if (showStateOf(*this) == ShowState::Normal && isVisible()) state->normalPlace = fromQt(geometry());
        tell([](const WindowHandlers& h) {
          if (h.placed) h.placed();
        });
        break;
      case QEvent::Show:
      case QEvent::Hide:  // both come before the desktop hears of it
        if (!event->spontaneous())
          post([own = state] {
            if (!own->dead && own->widget) showFloatingCanvases(*own->widget);
          });
        break;
      case QEvent::WindowActivate:
      case QEvent::WindowDeactivate:
        // Its menus forget whom they had the focus from, and would keep it.
        if (focusWidget() && focusWidget() == layout()->menuBar()) setFocus(Qt::ActiveWindowFocusReason);
        tell([active = event->type() == QEvent::WindowActivate](const WindowHandlers& h) {
          if (h.activated) h.activated(active);
        });
        if (event->type() == QEvent::WindowActivate && !isEnabled()) {
          post([own = state] {
            if (!own->dead && own->widget) showAwaited(*own->widget);
          });
        }
        break;
      case QEvent::FocusIn:
        tell([](const WindowHandlers& h) {
          if (h.focused) h.focused();
        });
        break;
      case QEvent::PaletteChange:
        settingsChanged(SettingsSection::Colors);
        break;
      case QEvent::FontChange:
        settingsChanged(SettingsSection::Fonts);
        break;
      case QEvent::LocaleChange:
        settingsChanged(SettingsSection::Locale);
        break;
      default:
        break;
    }
    return QWidget::event(event);
  }

  // What no canvas wanted: F10 opens the first menu.
  void keyPressEvent(QKeyEvent* event) override {
    auto* menus = qobject_cast<QMenuBar*>(layout()->menuBar());
    if (event->key() != Qt::Key_F10 || event->modifiers() || !menus || menus->actions().isEmpty())
      return QWidget::keyPressEvent(event);
    menus->setActiveAction(menus->actions().constFirst());
  }

  void closeEvent(QCloseEvent* event) override {
    if (!isEnabled()) {
      event->ignore();
      return showAwaited(*this);
    }
    if (inputGate().isLooking()) {
      event->ignore();
      return post([own = state] { Window(own).close(); });
    }
    const std::shared_ptr<const WindowHandlers> handlers = state->handlers;
    if (handlers->closing && !handlers->closing()) event->ignore();
  }

 private:
  static ShowState showStateOf(const QWidget& widget) {
    return widget.isMinimized()   ? ShowState::Minimized
           : widget.isMaximized() ? ShowState::Maximized
                                  : ShowState::Normal;
  }
  void settingsChanged(SettingsSection section) {
    tell([section](const WindowHandlers& h) {
      if (h.settingsChanged) h.settingsChanged(section);
    });
  }
};

// The window as the desktop knows it, also before it is shown.
QWindow* handleOf(const Window& window) {
  if (window) widgetOf(window)->winId();
  return window ? widgetOf(window)->windowHandle() : nullptr;
}

Rect availableOn(const QScreen* screen) { return screen ? fromQt(screen->availableGeometry()) : Rect{}; }

}  // namespace

std::shared_ptr<WindowState> WindowState::of(const Window& window) { return window.live(); }

std::shared_ptr<WindowState> Window::live() const {
  std::shared_ptr<WindowState> state = state_.lock();
  return state && !state->dead && state->widget ? state : nullptr;
}

Window::operator bool() const { return live() != nullptr; }

QWidget* widgetOf(const Window& window) {
  const auto state = WindowState::of(window);
  return state ? state->widget.data() : nullptr;
}

Window windowOf(QWidget* widget) {
  if (!widget) return {};
  QWidget* top = widget->window();
  // A bar that floats belongs to the window that owns it.
  while (canvasStateOf(top) && top->parentWidget()) top = top->parentWidget()->window();
  if (const auto* frame = dynamic_cast<FrameWidget*>(top)) return Window(frame->state);
  QVariant known = top->property(StateProperty);
  if (!known.isValid()) {
    auto state = std::make_shared<WindowState>();
    state->widget = top;
    known = QVariant::fromValue(state);
    top->setProperty(StateProperty, known);
  }
  return Window(known.value<std::shared_ptr<WindowState>>());
}

void setControlNumber(QWidget& control, int number) { control.setProperty(ControlProperty, number); }
int controlNumber(const QWidget& control) { return control.property(ControlProperty).toInt(); }

Window Window::create(std::string_view title, const Rect& place, WindowHandlers handlers, const Window& owner) {
  auto* widget = new FrameWidget(widgetOf(owner));
  const std::shared_ptr<WindowState>& state = widget->state;
  state->widget = widget;
  state->handlers = std::make_shared<WindowHandlers>(std::move(handlers));
  auto* content = new CanvasWidget(widget, {});
  state->content = Canvas(content->state);
  state->content.show(true);
  widget->layout()->addWidget(content);
  std::erase_if(frames(), [](const auto& frame) { return frame.expired(); });
  frames().push_back(state);
  const Window window(state);
  window.setTitle(title);
  window.setPlace(place);
  return window;
}

void Window::destroy() const {
  const auto state = live();
  if (!state) return;
  state->dead = true;
  state->content.destroy();
  for (const auto& bar : canvasesOn(*state->widget)) bar->destroy();
  state->widget->hide();
  state->widget->deleteLater();
}

Canvas Window::content() const {
  const auto state = live();
  return state ? state->content : Canvas();
}

void Window::setMenuBar(MenuBar& menus) const {
  QWidget* widget = widgetOf(*this);
  if (!widget || !widget->layout()) return;
  QWidget* before = widget->layout()->menuBar();
  widget->layout()->setMenuBar(menus.createWidget(widget));
  if (before) before->deleteLater();
}

void Window::showMenuBar(bool shown) const {
  QWidget* widget = widgetOf(*this);
  if (widget && widget->layout() && widget->layout()->menuBar()) widget->layout()->menuBar()->setVisible(shown);
}

void Window::showTitleBar(bool shown) const {
  if (QWindow* frame = handleOf(*this)) frame->setFlag(Qt::FramelessWindowHint, !shown);
}

std::string Window::title() const { return *this ? fromQt(widgetOf(*this)->windowTitle()) : std::string(); }

void Window::setTitle(std::string_view title) const {
  if (*this) widgetOf(*this)->setWindowTitle(toQt(title));
}

void Window::setIcon(const std::vector<Image>& sizes) const {
  if (!*this) return;
  QIcon icon;
  for (const Image& image : sizes) icon.addPixmap(QPixmap::fromImage(viewOf(image).copy()));
  widgetOf(*this)->setWindowIcon(icon);
  QGuiApplication::setWindowIcon(icon);  // wizards and sheets ask for it
}

Rect Window::place() const {
  const auto state = live();
  if (!state) return {};
  return state->widget->isMaximized() || state->widget->isMinimized() ? state->normalPlace
                                                                      : fromQt(state->widget->geometry());
}

void Window::setPlace(const Rect& place) const {
  const auto state = live();
  if (!state || place == this->place()) return;
  state->normalPlace = place;
  state->widget->setGeometry(toQt(place));
}

void Window::setMinimumSize(Size size) const {
  if (*this) widgetOf(*this)->setMinimumSize(toQt(size));
}

void Window::setSizeSteps(Size base, Size step) const {
  QWindow* frame = handleOf(*this);
  if (!frame) return;
  const Rect inside = content().place();
  const QSize around = widgetOf(*this)->size() - QSize(inside.width(), inside.height());  // the menu bar
  frame->setBaseSize(toQt(base) + around);
  frame->setSizeIncrement(toQt(step));
}

void Window::keepAbove(bool above) const {
  if (QWindow* frame = handleOf(*this)) frame->setFlag(Qt::WindowStaysOnTopHint, above);
}

ShowState Window::showState() const {
  QWidget* widget = widgetOf(*this);
  if (!widget || !(widget->isMinimized() || widget->isMaximized())) return ShowState::Normal;
  return widget->isMinimized() ? ShowState::Minimized : ShowState::Maximized;
}

void Window::show(ShowState state) const {
  if (!*this) return;
  QWidget* widget = widgetOf(*this);
  if (state == ShowState::Normal) widget->showNormal();
  if (state == ShowState::Maximized) widget->showMaximized();
  if (state == ShowState::Minimized) widget->showMinimized();
}

void Window::hide() const {
  if (*this) widgetOf(*this)->hide();
}

bool Window::isShown() const { return *this && !widgetOf(*this)->isHidden(); }

void Window::activate() const {
  if (!*this) return;
  QWidget* widget = widgetOf(*this);
  if (widget->isMinimized()) widget->setWindowState(widget->windowState() & ~Qt::WindowMinimized);
  widget->raise();
  widget->activateWindow();
}

void Window::enable(bool enabled) const {
  if (*this) widgetOf(*this)->setEnabled(enabled);
}

bool Window::close() const { return !*this || widgetOf(*this)->close(); }

std::uint32_t Window::number() const {
  const auto state = live();
  if (!state) return 0;
  if (state->number == 0) state->number = numberForWindow();
  return state->number;
}

Window windowOfNumber(std::uint32_t number) {
  for (const auto& frame : frames())
    if (const auto state = frame.lock(); state && !state->dead && state->number == number) return Window(state);
  return {};
}

Window activeWindow() { return windowOf(QApplication::activeWindow()); }

Window mainWindow() {
  for (const auto& frame : frames())
    if (const Window window(frame); window) return window;
  return {};
}

std::vector<Rect> screens() {
  std::vector<Rect> all;
  for (const QScreen* screen : QGuiApplication::screens()) all.push_back(fromQt(screen->geometry()));
  return all;
}

Rect workArea(const Window& window) {
  return availableOn(window ? widgetOf(window)->screen() : QGuiApplication::primaryScreen());
}

}  // namespace fv
