#include <QApplication>
#include <QCloseEvent>
#include <QDropEvent>
#include <QHelpEvent>
#include <QPaintEvent>
#include <QPainter>
#include <QScrollBar>
#include <QToolTip>
#include <QWindow>
#include <algorithm>
#include <cmath>

#include "platform/desktop/windows/caret.h"
#include "platform/desktop/windows/event_loop.h"
#include "platform/desktop/windows/qt_canvas.h"
#include "platform/desktop/windows/qt_clipboard.h"
#include "platform/desktop/windows/qt_event_loop.h"
#include "platform/graphics/pixels/qt_values.h"

namespace fv {

namespace {

constexpr std::size_t MostInvalidRects = 64;

std::vector<CanvasState*>& canvases() {
  static std::vector<CanvasState*> all;
  return all;
}

template <class... Kinds>
struct Visitor : Kinds... {
  using Kinds::operator()...;
};
template <class... Kinds>
Visitor(Kinds...) -> Visitor<Kinds...>;

}  // namespace

CanvasState::CanvasState(CanvasWidget& widget) : widget(&widget), pictures(widget) { canvases().push_back(this); }

CanvasState::~CanvasState() { std::erase(canvases(), this); }

std::int64_t CanvasState::hear(const Event& event) {
  if (dead) return 0;
  const std::shared_ptr<const CanvasHandlers> h = handlers;  // they may be replaced meanwhile
  const auto tell = [](const auto& slot, const auto& what) -> std::int64_t {
    if (!slot) return 0;
    if constexpr (std::is_void_v<decltype(slot(what))>)
      slot(what);
    else
      return std::int64_t(slot(what));
    return 1;
  };
  return std::visit(
      Visitor{
          [&](const MouseEvent& e) { return tell(h->mouse, e); },
          [&](const WheelEvent& e) { return std::int64_t((h->wheel && h->wheel(e)) || turnScrollBars(e)); },
          [&](const KeyEvent& e) { return tell(h->key, e); },
          [&](const CharacterEvent& e) { return tell(h->character, e); },
          [&](const FocusEvent& e) { return tell(h->focus, e); },
          [&](const ResizeEvent& e) { return tell(h->resized, e); },
          [&](const TimerEvent& e) { return tell(h->timer, e); },
          [&](const ScrollEvent& e) { return tell(h->scrolled, e); },
          [&](const CommandEvent& e) { return tell(h->command, e); },
          [&](const PrivateEvent& e) { return tell(h->message, e); },
      },
      event);
}

bool CanvasState::turnScrollBars(const WheelEvent& event) {
  const auto [vertical, horizontal] = scrollBars;
  const auto turn = [](QScrollBar* bar, double notches) {
    if (bar)
      bar->setValue(bar->value() + int(std::lround(notches * QApplication::wheelScrollLines() * bar->singleStep())));
  };
  if (!vertical && !horizontal) return false;
  turn(vertical, event.modifiers.shift ? 0 : -event.y);
  turn(horizontal, event.modifiers.shift ? -event.y : event.x);
  return true;
}

// Scroll bars, menus and controls are children too.
std::vector<std::shared_ptr<CanvasState>> canvasesOn(const QWidget& widget) {
  std::vector<std::shared_ptr<CanvasState>> canvases;
  for (QObject* child : widget.children())
    if (const auto* canvas = dynamic_cast<CanvasWidget*>(child)) canvases.push_back(canvas->state);
  return canvases;
}

void CanvasState::destroy() {
  if (std::exchange(dead, true)) return;
  stopTimers(this);
  if (!widget) return;
  for (const auto& canvas : canvasesOn(*widget)) canvas->destroy();
  if (QWidget::mouseGrabber() == widget) widget->releaseMouse();
  widget->hide();
  widget->setParent(nullptr);
  widget->deleteLater();
}

void CanvasState::followOwner() {
  const QWidget* owner = widget->isWindow() ? widget->parentWidget() : nullptr;
  widget->setVisible(shown && (!owner || !owner->window()->isHidden()));
}

void showFloatingCanvases(const QWidget& owner) {
  for (const auto& canvas : canvasesOn(owner))
    if (canvas->widget->isWindow() && !canvas->dead) canvas->followOwner();
}

void CanvasState::followWidget() {
  if (dead) return;
  if (isPainting) return post([self = widget->state] { self->followWidget(); });
  const auto [vertical, horizontal] = scrollBars;
  const int right = vertical ? vertical->sizeHint().width() : 0;
  const int below = horizontal ? horizontal->sizeHint().height() : 0;
  const Size now{std::max(0, widget->width() - right), std::max(0, widget->height() - below)};
  if (vertical) vertical->setGeometry(now.width, 0, right, now.height);
  if (horizontal) horizontal->setGeometry(0, now.height, now.width, below);
  const Size before = pictures.size;
  const bool sameScreen = widget->devicePixelRatioF() == pictures.scale;
  if (now == before && sameScreen) return;
  pictures.setSize(now, keepsPicture);
  const Rect area{0, 0, now.width, now.height};
  if (keepsPicture && sameScreen) {
    const int left = (now.width - before.width) / 2;
    const int top = (now.height - before.height) / 2;
    invalid = invalid.moved(left, top).intersected(area);
    invalidate(Region(area).without(Rect{left, top, left + before.width, top + before.height}));
  } else {
    invalidate(area);
  }
  if (now != before) hear(ResizeEvent{before, now});
}

void CanvasState::invalidate(const Region& region) {
  if (dead) return;
  invalid = invalid.united(region.intersected(Rect{0, 0, pictures.size.width, pictures.size.height}));
  if (invalid.rects().size() > MostInvalidRects) invalid = invalid.bounds();
  if (!handlers->paint) pictures.touched(region.bounds());
  wakeEventLoop();
}

bool CanvasState::canPaint() const {
  return !dead && redraw && !isPainting && handlers->paint && !invalid.empty() && widget->isVisible();
}

void CanvasState::paint(bool whole) {
  if (!canPaint()) return;
  const std::shared_ptr<CanvasState> keep = widget->state;
  const std::shared_ptr<const CanvasHandlers> h = handlers;
  const PaintRequest request{std::exchange(invalid, {}), whole};
  Surface& surface = pictures.surface();
  isPainting = true;
  pictures.holdBack(true);
  const bool hasCaret = of(caretOwner()) == keep;  // it would lose the part of it that is cleared now
  if (hasCaret) hideCaret();
  pictures.clearMarks(request.region);
  pictures.clearPage(request.region);
  const int level = surface.save();
  surface.resetClip(0);
  surface.setMapping({});
  surface.setRule(PenRule::Copy);
  surface.clipRegion(request.region);
  h->paint(request);
  surface.restore(level);
  if (hasCaret && of(caretOwner()) == keep) showCaret();
  isPainting = false;
  if (!widget) return;
  pictures.cutShape();
  pictures.holdBack(false);
}

void CanvasState::loseCapture() {
  const std::shared_ptr<const CanvasHandlers> h = handlers;
  if (QWidget::mouseGrabber() != widget) return;
  widget->releaseMouse();
  if (h->captureLost) h->captureLost();
}

bool paintNextCanvas(bool reluctantToo) {
  std::vector<CanvasState*>& all = canvases();
  const auto next = std::find_if(all.begin(), all.end(), [&](const CanvasState* canvas) {
    return canvas->canPaint() && (reluctantToo || canvas->painting == CanvasPaint::Soon);
  });
  if (next == all.end()) return false;
  CanvasState* canvas = *next;
  std::rotate(next, next + 1, all.end());  // the others come before its next slice
  canvas->paint(false);
  return true;
}

bool prepareNextCanvas() {
  return std::ranges::any_of(canvases(), [](CanvasState* c) { return !c->dead && c->pictures.makesMarksNow(); });
}

std::shared_ptr<CanvasState> canvasStateOf(const QWidget* widget) {
  const auto* canvas = dynamic_cast<const CanvasWidget*>(widget);
  return canvas && !canvas->state->dead ? canvas->state : nullptr;
}

void giveFocus(QWidget& widget) {
  QWidget* window = widget.window();
  if (!window->isActiveWindow()) {
    if (QWindow* handle = window->windowHandle()) handle->setFlag(Qt::WindowDoesNotAcceptFocus, false);
    window->activateWindow();
  }
  widget.setFocus(Qt::OtherFocusReason);
}

CanvasWidget::CanvasWidget(QWidget* parent, Qt::WindowFlags flags)
    : QWidget(parent, flags), state(std::make_shared<CanvasState>(*this)) {
  setMouseTracking(true);
  setAttribute(Qt::WA_OpaquePaintEvent);
  setAttribute(Qt::WA_NoMousePropagation);
  setAttribute(Qt::WA_InputMethodEnabled);
  setAttribute(Qt::WA_ShowWithoutActivating);
}

CanvasWidget::~CanvasWidget() {
  state->dead = true;
  state->widget = nullptr;
  stopTimers(state.get());
}

bool CanvasWidget::event(QEvent* event) {
  const auto hear = [this](const Event& what) { runInOrder([own = state, what] { own->hear(what); }); };
  switch (event->type()) {
    case QEvent::Resize:
      runInOrder([own = state] { own->followWidget(); });
      break;
    case QEvent::FocusIn:
    case QEvent::FocusOut:
      hear(FocusEvent{event->type() == QEvent::FocusIn});
      break;
    case QEvent::Leave:
      hear(MouseEvent{.action = MouseAction::Leave, .modifiers = modifiersNow()});
      break;
    case QEvent::ToolTip: {
      const std::shared_ptr<const CanvasHandlers> handlers = state->handlers;
      if (!handlers->tip) break;
      const auto& help = *static_cast<QHelpEvent*>(event);
      Rect area = fromQt(rect());
      const std::string text = handlers->tip(fromQt(help.pos()), area);
      if (text.empty())
        QToolTip::hideText();
      else
        QToolTip::showText(help.globalPos(), toQt(text), this, toQt(area));
      return true;
    }
    case QEvent::DragEnter:
    case QEvent::DragMove:
    case QEvent::DragLeave:
    case QEvent::Drop:
      drop(*event);
      return true;
    default:
      break;
  }
  return QWidget::event(event);
}

void CanvasWidget::paintEvent(QPaintEvent* event) {
  QPainter painter(this);
  for (const QRect& rect : event->region()) state->pictures.compose(painter, fromQt(rect));
  if (devicePixelRatioF() != state->pictures.scale) post([own = state] { own->followWidget(); });  // another screen
  // All that was asked for comes in one event, without what other canvases cover.
  if (!state->pictures.heldBack) state->pictures.unshown = {};
}

void CanvasWidget::closeEvent(QCloseEvent* event) {
  const std::shared_ptr<const CanvasHandlers> handlers = state->handlers;
  if (handlers->closing && !handlers->closing()) event->ignore();
}

void CanvasWidget::changeEvent(QEvent* event) {
  if (event->type() == QEvent::PaletteChange) state->invalidate(Rect{0, 0, width(), height()});
  // A floating canvas that had to take the focus for one of its fields gives it back for good.
  if (event->type() == QEvent::ActivationChange && isWindow() && !isActiveWindow() && windowHandle())
    windowHandle()->setFlag(Qt::WindowDoesNotAcceptFocus, true);
  QWidget::changeEvent(event);
}

void CanvasWidget::drop(QEvent& event) {
  const bool leaves = event.type() == QEvent::DragLeave;
  const auto* facts = leaves ? nullptr : static_cast<QDropEvent*>(&event);
  DropPhase phase = DropPhase::Over;
  if (leaves) phase = DropPhase::Leave;
  if (event.type() == QEvent::DragEnter) phase = DropPhase::Enter;
  if (event.type() == QEvent::Drop) phase = DropPhase::Drop;
  DataObject data = leaves ? DataObject() : dataObjectOf(facts->mimeData());
  // What is dropped while input is only looked at waits for its turn, and its giver does not.
  if (phase == DropPhase::Drop && inputGate().isLooking())
    for (const std::string& format : data.formats()) data.read(format);
  const Point place = leaves ? Point() : fromQt(facts->position().toPoint());
  const Modifiers modifiers = leaves ? modifiersNow() : modifiersOf(facts->modifiers());
  const std::uint8_t allowed = leaves ? 0 : effectsOf(facts->possibleActions());
  runInOrder([=, own = state] {
    const std::shared_ptr<const CanvasHandlers> handlers = own->handlers;
    if (own->dead || !handlers->drop) return;
    const DropEffect effect = handlers->drop({phase, place, modifiers, allowed, data});
    if (own->widget) own->widget->dropEffect_ = effect;
  });
  if (leaves) return;
  auto& answer = static_cast<QDropEvent&>(event);
  answer.setDropAction(actionOf(dropEffect_));
  // A refused place stays under watch: the next one may be better.
  if (dropEffect_ == DropEffect::None && phase != DropPhase::Enter)
    answer.ignore();
  else
    answer.accept();
}

}  // namespace fv
