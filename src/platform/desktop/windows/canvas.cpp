#include "platform/desktop/windows/canvas.h"

#include <QApplication>
#include <QPainter>
#include <QScrollBar>
#include <algorithm>

#include "platform/desktop/windows/caret.h"
#include "platform/desktop/windows/event_loop.h"
#include "platform/desktop/windows/pointer.h"
#include "platform/desktop/windows/qt_canvas.h"
#include "platform/desktop/windows/qt_event_loop.h"
#include "platform/desktop/windows/qt_pointer.h"
#include "platform/desktop/windows/window.h"
#include "platform/graphics/image_surface.h"
#include "platform/graphics/pixels/qt_values.h"

namespace fv {

namespace {

Canvas created(QWidget* parent, Qt::WindowFlags flags, const Rect& place, CanvasHandlers handlers) {
  auto* widget = new CanvasWidget(parent, flags);
  widget->hide();  // or it is seen as soon as its parent is
  const Canvas canvas(widget->state);
  canvas.setHandlers(std::move(handlers));
  canvas.setPlace(place);
  return canvas;
}

// What is drawn on a canvas that is gone.
Surface& surfaceOfNothing() {
  static Image pixel(1, 1, 32);
  static const std::unique_ptr<Surface> surface = makeImageSurface(pixel);
  return *surface;
}

}  // namespace

std::shared_ptr<CanvasState> Canvas::live() const {
  std::shared_ptr<CanvasState> state = state_.lock();
  return state && !state->dead ? state : nullptr;
}

Canvas::operator bool() const { return live() != nullptr; }

std::shared_ptr<CanvasState> CanvasState::of(const Canvas& canvas) { return canvas.live(); }

QWidget* widgetOf(const Canvas& canvas) {
  const auto state = CanvasState::of(canvas);
  return state ? state->widget : nullptr;
}

Canvas canvasOf(const QWidget* widget) {
  for (; widget; widget = widget->isWindow() ? nullptr : widget->parentWidget())
    if (std::shared_ptr<CanvasState> state = canvasStateOf(widget)) return Canvas(state);
  return {};
}

Canvas Canvas::create(const Canvas& parent, const Rect& place, CanvasHandlers handlers) {
  return parent ? created(widgetOf(parent), {}, place, std::move(handlers)) : Canvas();
}

Canvas Canvas::createFloating(const Window& owner, const Rect& place, CanvasHandlers handlers) {
  return created(widgetOf(owner), FloatingFlags, place, std::move(handlers));
}

void Canvas::destroy() const {
  if (const auto state = live()) state->destroy();
}

void Canvas::setHandlers(CanvasHandlers handlers) const {
  const auto state = live();
  if (!state) return;
  state->widget->setAcceptDrops(bool(handlers.drop));
  state->handlers = std::make_shared<CanvasHandlers>(std::move(handlers));
  state->invalidate(area());
}

Canvas Canvas::parent() const { return isFloating() || !*this ? Canvas() : canvasOf(widgetOf(*this)->parentWidget()); }

Window Canvas::window() const {
  if (!*this) return {};
  return windowOf(isFloating() ? widgetOf(*this)->parentWidget() : widgetOf(*this));
}

bool Canvas::isFloating() const { return *this && widgetOf(*this)->isWindow(); }

void Canvas::dock(const Canvas& parent) const {
  if (!*this || !parent || parent == this->parent()) return;
  widgetOf(*this)->setParent(widgetOf(parent), Qt::Widget);
  live()->followOwner();
}

void Canvas::undock(const Window& owner) const {
  if (!*this || isFloating()) return;
  const Point corner = toScreen({0, 0});
  widgetOf(*this)->setParent(widgetOf(owner), FloatingFlags);
  widgetOf(*this)->move(toQt(corner));
  live()->followOwner();
}

Rect Canvas::place() const { return *this ? fromQt(widgetOf(*this)->geometry()) : Rect{}; }

void Canvas::setPlace(const Rect& place) const {
  if (!*this || place == this->place()) return;
  widgetOf(*this)->setGeometry(place.left, place.top, std::max(0, place.width()), std::max(0, place.height()));
  live()->followWidget();
}

bool Canvas::isShown() const {
  const auto state = live();
  return state && state->shown;
}

void Canvas::show(bool shown) const {
  const auto state = live();
  if (!state || shown == std::exchange(state->shown, shown)) return;
  state->followOwner();
}

void Canvas::raise() const {
  if (*this) widgetOf(*this)->raise();
}

void Canvas::stackUnder(const Canvas& sibling) const {
  if (!*this || !sibling) return;
  if (isFloating())
    sibling.raise();  // the desktop only knows "in front of all"
  else if (widgetOf(*this)->parentWidget() == widgetOf(sibling)->parentWidget())
    widgetOf(*this)->stackUnder(widgetOf(sibling));
}

void Canvas::setOpacity(double opacity) const {
  if (isFloating()) widgetOf(*this)->setWindowOpacity(opacity);
}

void Canvas::setSeeThrough() const {
  const auto state = live();
  if (!state) return;
  state->pictures.seeThrough = true;
  state->widget->setAttribute(Qt::WA_OpaquePaintEvent, false);
  state->widget->setAttribute(Qt::WA_TranslucentBackground);  // counts when its window is made
  invalidate();
}

Point Canvas::toScreen(Point p) const { return *this ? fromQt(widgetOf(*this)->mapToGlobal(toQt(p))) : p; }
Point Canvas::fromScreen(Point p) const { return *this ? fromQt(widgetOf(*this)->mapFromGlobal(toQt(p))) : p; }

void Canvas::setName(std::string_view name, std::string_view description) const {
  QWidget* widget = widgetOf(*this);
  if (!widget) return;
  // The toolkit tells of a change even where there is none.
  if (widget->accessibleName() != toQt(name)) widget->setAccessibleName(toQt(name));
  if (widget->accessibleDescription() != toQt(description)) widget->setAccessibleDescription(toQt(description));
}

Size Canvas::size() const {
  const auto state = live();
  return state ? state->pictures.size : Size{};
}

Surface& Canvas::surface() const {
  const auto state = live();
  return state ? state->pictures.surface() : surfaceOfNothing();
}

Surface& Canvas::marks() const {
  const auto state = live();
  return state ? state->pictures.marks() : surfaceOfNothing();
}

Image Canvas::picture() const {
  const auto state = live();
  if (!state || area().empty()) return {};
  ScreenPicture shown;
  shown.create(size(), state->pictures.scale);
  QImage view = viewOf(shown.pixels, state->pictures.scale);
  QPainter painter(&view);
  state->pictures.compose(painter, area());
  painter.end();
  return std::move(shown.pixels);
}

void Canvas::scroll(int dx, int dy) const {
  const auto state = live();
  if (!state || (dx == 0 && dy == 0)) return;
  const bool ownsCaret = caretOwner() == *this;
  if (ownsCaret) hideCaret();
  const bool moves = state->pictures.scroll(dx, dy);
  if (ownsCaret) {
    if (moves) moveCaret({caretPosition().x + dx, caretPosition().y + dy});
    showCaret();
  }
  if (!moves) return invalidate();
  const Region moved = Region(area()).moved(dx, dy);
  state->invalid = state->invalid.moved(dx, dy).intersected(area());
  state->invalidate(Region(area()).without(moved));
}

void Canvas::setPainting(CanvasPaint when) const {
  if (const auto state = live()) state->painting = when;
}

void Canvas::keepPictureOnResize() const {
  if (const auto state = live()) state->keepsPicture = true;
}

void Canvas::invalidate() const { invalidate(area()); }

void Canvas::invalidate(const Region& region) const {
  if (const auto state = live()) state->invalidate(region);
}

void Canvas::validate() const { validate(area()); }

void Canvas::validate(const Region& region) const {
  if (const auto state = live()) state->invalid = state->invalid.without(region);
}

Region Canvas::invalidRegion() const {
  const auto state = live();
  return state ? state->invalid : Region();
}

bool Canvas::setRedraw(bool on) const {
  const auto state = live();
  if (!state) return false;
  if (on) wakeEventLoop();
  return std::exchange(state->redraw, on);
}

bool Canvas::redraws() const {
  const auto state = live();
  return state && state->redraw;
}

void Canvas::paintNow() const {
  const auto state = live();
  if (!state) return;
  state->paint(true);
  if (!state->dead) state->pictures.show();
}

bool Canvas::paintSlice() const {
  const auto state = live();
  if (!state) return false;
  state->paint(false);
  return state->canPaint();
}

bool Canvas::hasFocus() const { return *this && canvasOf(QApplication::focusWidget()) == *this; }

void Canvas::focus() const {
  if (*this) giveFocus(*widgetOf(*this));
}

bool Canvas::hasCapture() const { return *this && QWidget::mouseGrabber() == widgetOf(*this); }

void Canvas::capture() const {
  if (!*this || hasCapture()) return;
  if (const auto before = canvasStateOf(QWidget::mouseGrabber())) before->loseCapture();
  if (*this) widgetOf(*this)->grabMouse();
}

void Canvas::releaseCapture() const {
  if (hasCapture()) widgetOf(*this)->releaseMouse();
}

void Canvas::setPointer(PointerShape shape) const {
  if (*this) widgetOf(*this)->setCursor(cursorOf(shape));
}

void Canvas::setScrollBar(bool horizontal, const ScrollRange& range, int position) const {
  const auto state = live();
  if (!state) return;
  QScrollBar*& bar = state->scrollBars[horizontal];
  const bool isNew = !bar;
  if (isNew) {
    bar = new QScrollBar(horizontal ? Qt::Horizontal : Qt::Vertical, widgetOf(*this));
    QObject::connect(bar, &QScrollBar::valueChanged, widgetOf(*this), [own = state_, horizontal](int value) {
      runInOrder([=] {
        if (const auto state = own.lock()) state->hear(ScrollEvent{horizontal, value});
      });
    });
    QObject::connect(bar, &QScrollBar::actionTriggered, bar, [bar](int action) {
      const int sign = action == QScrollBar::SliderPageStepAdd ? 1 : action == QScrollBar::SliderPageStepSub ? -1 : 0;
      if (sign != 0) bar->setSliderPosition(bar->value() + sign * (bar->pageStep() * 9 / 10));
    });
  }
  const QSignalBlocker silent(bar);
  bar->setRange(range.first, std::max(range.first, range.last - range.page));
  bar->setPageStep(range.page);
  bar->setSingleStep(range.step);
  bar->setValue(position);
  if (!isNew) return;
  bar->show();
  state->followWidget();
}

void Canvas::hideScrollBar(bool horizontal) const {
  const auto state = live();
  if (!state || !state->scrollBars[horizontal]) return;
  std::exchange(state->scrollBars[horizontal], nullptr)->deleteLater();
  state->followWidget();
}

void Canvas::startTimer(int id, int milliseconds) const {
  const auto state = live();
  if (!state) return;
  fv::startTimer(state.get(), id, milliseconds, [own = state_, id] {
    if (const auto state = own.lock()) state->hear(TimerEvent{id});
  });
}

void Canvas::stopTimer(int id) const {
  if (const auto state = live()) fv::stopTimer(state.get(), id);
}

std::int64_t Canvas::send(const Event& event) const {
  const auto state = live();
  return state ? state->hear(event) : 0;
}

void Canvas::post(const Event& event) const {
  fv::post([canvas = *this, event] { canvas.send(event); });
}

}  // namespace fv
