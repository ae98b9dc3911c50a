// What screen readers find of canvases: their names, and the parts that are painted and no widgets.
#include <QAccessible>
#include <QAccessibleWidget>
#include <algorithm>

#include "platform/desktop/windows/qt_canvas.h"
#include "platform/desktop/windows/qt_event_loop.h"
#include "platform/graphics/pixels/qt_values.h"

namespace fv {

namespace {

// What is on or off and can't be pressed, as an object on the page, is selected among others.
bool isItem(const CanvasPart& part) { return part.checked && !part.press; }

QAccessible::State stateOf(const CanvasPart& part) {
  QAccessible::State state;
  state.disabled = !part.enabled;
  state.focusable = part.press || isItem(part);
  const bool isOn = part.checked.value_or(false);
  if (isItem(part)) {
    state.selectable = true;
    state.selected = isOn;
  } else {
    state.checkable = part.checked.has_value();
    state.checked = isOn;
  }
  return state;
}

class AccessiblePart : public QAccessibleInterface, public QAccessibleActionInterface {
 public:
  AccessiblePart(std::weak_ptr<CanvasState> canvas, std::size_t place) : canvas_(std::move(canvas)), place_(place) {}

  bool isValid() const override { return part() != nullptr; }
  QObject* object() const override { return nullptr; }
  QWindow* window() const override { return parent() ? parent()->window() : nullptr; }
  QAccessibleInterface* parent() const override {
    const auto canvas = canvas_.lock();
    return canvas && canvas->widget ? QAccessible::queryAccessibleInterface(canvas->widget) : nullptr;
  }
  QAccessibleInterface* child(int) const override { return nullptr; }
  QAccessibleInterface* childAt(int, int) const override { return nullptr; }
  int childCount() const override { return 0; }
  int indexOfChild(const QAccessibleInterface*) const override { return -1; }

  QString text(QAccessible::Text which) const override {
    const CanvasPart* shown = part();
    if (!shown) return {};
    if (which == QAccessible::Name) return toQt(shown->name);
    return which == QAccessible::Description ? toQt(shown->description) : QString();
  }
  void setText(QAccessible::Text, const QString&) override {}
  QRect rect() const override {
    const CanvasPart* shown = part();
    return shown ? toQt(shown->area).translated(canvas_.lock()->widget->mapToGlobal(QPoint())) : QRect();
  }
  QAccessible::Role role() const override {
    const CanvasPart* shown = part();
    if (shown && isItem(*shown)) return QAccessible::ListItem;
    if (!shown || !shown->press) return QAccessible::StaticText;
    return shown->checked ? QAccessible::CheckBox : QAccessible::PushButton;
  }
  QAccessible::State state() const override {
    const CanvasPart* shown = part();
    QAccessible::State state = shown ? stateOf(*shown) : QAccessible::State();
    state.invisible = !shown || !canvas_.lock()->widget->isVisible();
    state.focused = shown && canvas_.lock()->focusedPart == place_;
    state.focusable |= state.focused;
    return state;
  }

  void* interface_cast(QAccessible::InterfaceType type) override {
    const bool acts = type == QAccessible::ActionInterface && part() && part()->press;
    return acts ? static_cast<QAccessibleActionInterface*>(this) : nullptr;
  }
  QStringList actionNames() const override {
    return {role() == QAccessible::CheckBox ? toggleAction() : pressAction()};
  }
  void doAction(const QString& action) override {
    const CanvasPart* pressed = part();
    if (actionNames().contains(action) && pressed && pressed->enabled) runInOrder(pressed->press);
  }
  QStringList keyBindingsForAction(const QString&) const override { return {}; }

 private:
  const CanvasPart* part() const {
    const auto canvas = canvas_.lock();
    return canvas && !canvas->dead && place_ < canvas->parts.size() ? &canvas->parts[place_] : nullptr;
  }

  std::weak_ptr<CanvasState> canvas_;
  std::size_t place_;
};

// The parts stand behind the widgets on the canvas.
class AccessibleCanvas : public QAccessibleWidget {
 public:
  explicit AccessibleCanvas(CanvasWidget& widget)
      : QAccessibleWidget(&widget, QAccessible::Canvas), canvas_(widget.state), text_(textAccess(widget.state)) {}
  ~AccessibleCanvas() override { forgetParts(); }
  void forgetParts() {
    for (const QAccessible::Id id : std::exchange(parts_, {})) QAccessible::deleteAccessibleInterface(id);
  }

  QAccessible::Role role() const override {
    if (widget()->isWindow()) return QAccessible::Window;
    if (holdsText()) return QAccessible::EditableText;
    return parts().empty() ? QAccessible::Canvas : QAccessible::Pane;
  }
  QAccessible::State state() const override {
    QAccessible::State state = QAccessibleWidget::state();
    if (!holdsText()) return state;
    state.focusable = state.multiLine = state.selectableText = true;
    const auto canvas = canvas_.lock();
    state.editable = canvas->text && canvas->text->select;
    return state;
  }
  void* interface_cast(QAccessible::InterfaceType type) override {
    return type == QAccessible::TextInterface && holdsText() ? text_.get() : QAccessibleWidget::interface_cast(type);
  }
  int childCount() const override { return QAccessibleWidget::childCount() + int(parts().size()); }
  QAccessibleInterface* child(int index) const override {
    const int widgets = QAccessibleWidget::childCount();
    return index < widgets ? QAccessibleWidget::child(index) : partAt(std::size_t(index - widgets));
  }
  int indexOfChild(const QAccessibleInterface* child) const override {
    for (std::size_t i = 0; i < parts().size(); ++i)
      if (partAt(i) == child) return QAccessibleWidget::childCount() + int(i);
    return QAccessibleWidget::indexOfChild(child);
  }
  QAccessibleInterface* childAt(int x, int y) const override {
    for (std::size_t i = 0; i < parts().size(); ++i)
      if (partAt(i)->rect().contains(x, y)) return partAt(i);
    return QAccessibleWidget::childAt(x, y);
  }

  // Who reads the screen says a part that has the focus only once. A new one at its place is said again.
  QAccessibleInterface* renewed(std::size_t index) const {
    if (index < parts_.size()) {
      QAccessible::deleteAccessibleInterface(parts_[index]);
      parts_[index] = QAccessible::registerAccessibleInterface(new AccessiblePart(canvas_, index));
    }
    return partAt(index);
  }

 private:
  bool holdsText() const {
    const auto canvas = canvas_.lock();
    return canvas && canvas->textSource;
  }
  const std::vector<CanvasPart>& parts() const {
    static const std::vector<CanvasPart> none;
    const auto canvas = canvas_.lock();
    return canvas ? canvas->parts : none;
  }
  QAccessibleInterface* partAt(std::size_t index) const {
    if (index >= parts().size()) return nullptr;
    while (parts_.size() <= index)
      parts_.push_back(QAccessible::registerAccessibleInterface(new AccessiblePart(canvas_, parts_.size())));
    return QAccessible::accessibleInterface(parts_[index]);
  }

  std::weak_ptr<CanvasState> canvas_;
  const std::unique_ptr<QAccessibleTextInterface> text_;
  mutable std::vector<QAccessible::Id> parts_;  // made when somebody asks, each for one place in the list
};

QAccessibleInterface* makeAccessible(const QString&, QObject* object) {
  if (auto* canvas = dynamic_cast<CanvasWidget*>(object)) return new AccessibleCanvas(*canvas);
  auto* widget = qobject_cast<QWidget*>(object);
  // One of ours is nothing but a widget to the toolkit.
  const bool isFrame =
      widget && widget->windowType() == Qt::Window && widget->metaObject() == &QWidget::staticMetaObject;
  return isFrame ? new QAccessibleWidget(widget, QAccessible::Window) : nullptr;
}

void tellChanges(QAccessibleInterface& part, const CanvasPart& before, const CanvasPart& now) {
  if (before.name != now.name) {
    QAccessibleEvent event(&part, QAccessible::NameChanged);
    QAccessible::updateAccessibility(&event);
  }
  if (before.description != now.description) {
    QAccessibleEvent event(&part, QAccessible::DescriptionChanged);
    QAccessible::updateAccessibility(&event);
  }
  if (isItem(now) && before.checked != now.checked) {
    QAccessibleEvent event(&part, QAccessible::Selection);
    return QAccessible::updateAccessibility(&event);
  }
  QAccessible::State changed;
  changed.checked = before.checked != now.checked;
  changed.disabled = before.enabled != now.enabled;
  if (!changed.checked && !changed.disabled) return;
  QAccessibleStateChangeEvent event(&part, changed);
  QAccessible::updateAccessibility(&event);
}

}  // namespace

QAccessibleInterface* accessOfPart(const CanvasState& canvas, std::size_t part) {
  QAccessibleInterface* all = QAccessible::queryAccessibleInterface(canvas.widget);
  return all->child(all->childCount() - int(canvas.parts.size() - part));
}

void installCanvasAccess() { QAccessible::installFactory(makeAccessible); }

void Canvas::setParts(std::vector<CanvasPart> parts) const {
  const auto state = live();
  if (!state) return;
  const std::vector<CanvasPart> before = std::exchange(state->parts, std::move(parts));
  if (!QAccessible::isActive()) return;
  auto* canvas = static_cast<AccessibleCanvas*>(QAccessible::queryAccessibleInterface(state->widget));
  if (before.size() != state->parts.size()) {
    state->focusedPart.reset();
    QAccessibleEvent event(canvas, QAccessible::ObjectReorder);
    return QAccessible::updateAccessibility(&event);
  }
  const int widgets = canvas->childCount() - int(before.size());
  for (std::size_t i = 0; i < before.size(); ++i) {
    const CanvasPart &old = before[i], &now = state->parts[i];
    if (old.name != now.name && state->focusedPart == i && state->widget->hasFocus()) {
      QAccessibleEvent event(canvas->renewed(i), QAccessible::Focus);
      QAccessible::updateAccessibility(&event);
    } else if (old.name != now.name || old.description != now.description || old.checked != now.checked ||
               old.enabled != now.enabled) {
      tellChanges(*canvas->child(widgets + int(i)), old, now);
    }
  }
}

void focusCanvasPart(const Canvas& canvas, std::optional<std::size_t> part) {
  const auto state = CanvasState::of(canvas);
  if (!state || std::exchange(state->focusedPart, part) == part || !hasScreenReader()) return;
  if (!state->widget->hasFocus()) return;  // told as it comes
  QAccessibleInterface* all = QAccessible::queryAccessibleInterface(state->widget);
  QAccessibleEvent event(part ? accessOfPart(*state, *part) : all, QAccessible::Focus);
  QAccessible::updateAccessibility(&event);
}

void renewCanvasParts(const Canvas& canvas) {
  const auto state = CanvasState::of(canvas);
  if (!state || !hasScreenReader()) return;
  state->focusedPart.reset();
  static_cast<AccessibleCanvas*>(QAccessible::queryAccessibleInterface(state->widget))->forgetParts();
}

bool hasScreenReader() { return QAccessible::isActive(); }

}  // namespace fv
