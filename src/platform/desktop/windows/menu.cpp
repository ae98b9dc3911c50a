#include "platform/desktop/windows/menu.h"

#include <QAction>
#include <QApplication>
#include <QIconEngine>
#include <QKeyEvent>
#include <QMenu>
#include <QMenuBar>
#include <QPointer>
#include <algorithm>

#include "platform/desktop/answer_desk.h"
#include "platform/desktop/dialogs/qt_control.h"
#include "platform/desktop/look/qt_style.h"
#include "platform/desktop/look/theme.h"
#include "platform/desktop/windows/event_loop.h"
#include "platform/desktop/windows/qt_windows.h"
#include "platform/desktop/windows/window.h"
#include "platform/graphics/pixels/qt_values.h"

namespace fv {
namespace {

using Told = std::function<void(int id)>;

// Lets the program paint where the text of an item would stand.
class FaceEngine : public QIconEngine {
 public:
  explicit FaceEngine(MenuFace face) : face_(std::move(face)) {}

  QIconEngine* clone() const override { return new FaceEngine(face_); }
  QString iconName() override { return MenuFaceIcon; }
  QSize actualSize(const QSize& size, QIcon::Mode, QIcon::State) override { return size.boundedTo({140, 1000}); }
  void paint(QPainter* painter, const QRect& rect, QIcon::Mode mode, QIcon::State) override {
    const Color color = theme()[mode == QIcon::Disabled ? Role::TextOff : Role::Text];
    paintThrough(*painter, rect, [&](Surface& surface) { face_(surface, {0, 0, rect.width(), rect.height()}, color); });
  }

 private:
  MenuFace face_;
};

void fill(QMenu& menu, const MenuItems& items, const Told& chosen, const Told& highlighted);

QAction* addItem(QWidget& place, const MenuItem& item, const Told& chosen, const Told& highlighted) {
  QAction* action = nullptr;
  if (item.popup) {
    auto* menu = new QMenu(&place);
    fill(*menu, item.children, chosen, highlighted);
    action = menu->menuAction();
  } else {
    action = new QAction(&place);
    action->setSeparator(item.isSeparator());
    QObject::connect(action, &QAction::triggered, &place, [chosen, id = item.id] { chosen(id); });
  }
  const std::string shortcut = menuShortcut(item.text);
  action->setText(toQt(menuLabel(item.text)) + (shortcut.empty() ? QString() : "\t" + toQt(shortcut)));
  action->setEnabled(item.enabled);
  action->setCheckable(item.checked);
  action->setChecked(item.checked);
  if (item.face) action->setIcon(QIcon(new FaceEngine(item.face)));
  QObject::connect(action, &QAction::hovered, &place, [highlighted, id = item.id] {
    if (highlighted) highlighted(id);
  });
  place.addAction(action);
  return action;
}

void fill(QMenu& menu, const MenuItems& items, const Told& chosen, const Told& highlighted) {
  menu.clear();
  for (QMenu* old : menu.findChildren<QMenu*>(Qt::FindDirectChildrenOnly)) delete old;
  MenuItems shown = items;
  dropIdleSeparators(shown);
  for (const MenuItem& item : shown) addItem(menu, item, chosen, highlighted);
}

void collectCommands(const MenuItems& items, std::vector<int>& commands) {
  for (const MenuItem& item : items) {
    if (!item.enabled) continue;
    if (item.id != 0 && !item.popup) commands.push_back(item.id);
    collectCommands(item.children, commands);
  }
}

// Letters, arrows, Enter and Escape choose a menu.
bool isNoUseToBar(const QKeyEvent& key) {
  switch (key.key()) {
    case Qt::Key_Control:
      return false;
    case Qt::Key_Backspace:
    case Qt::Key_Insert:
    case Qt::Key_Delete:
    case Qt::Key_Home:
    case Qt::Key_End:
    case Qt::Key_PageUp:
    case Qt::Key_PageDown:
      return true;
    default:
      return key.modifiers() & Qt::ControlModifier || (key.key() >= Qt::Key_F1 && key.key() <= Qt::Key_F9);
  }
}

// A menu that was closed with Escape leaves the keyboard with the bar. What it has no use for goes where it went
// before.
class KeysPass : public QObject {
 public:
  using QObject::QObject;
  bool eventFilter(QObject* bar, QEvent* event) override {
    if (event->type() != QEvent::KeyPress) return false;
    if (!isNoUseToBar(*static_cast<QKeyEvent*>(event)) || QApplication::activePopupWidget()) return false;
    QKeyEvent leave(QEvent::KeyPress, Qt::Key_Escape, Qt::NoModifier);
    QApplication::sendEvent(bar, &leave);
    QWidget* focus = QApplication::focusWidget();
    if (!focus || focus == bar) return false;
    QApplication::sendEvent(focus, event);
    return true;
  }
};

}  // namespace

struct MenuBar::State {
  QPointer<QMenuBar> widget;
};

MenuBar::MenuBar() : state_(std::make_unique<State>()) {}

MenuBar::~MenuBar() { delete state_->widget; }

QMenuBar* MenuBar::createWidget(QWidget* parent) {
  state_->widget = new QMenuBar(parent);
  state_->widget->setNativeMenuBar(false);
  state_->widget->installEventFilter(new KeysPass(state_->widget));
  refresh();
  return state_->widget;
}

void MenuBar::refresh() {
  QMenuBar* bar = state_->widget;
  if (!bar) return;
  // The command that asks for this may come from one of the old menus.
  for (QAction* action : bar->actions()) {
    bar->removeAction(action);
    if (QMenu* menu = action->menu())
      menu->deleteLater();
    else
      action->deleteLater();
  }
  // Posted, because a command may do anything to the menu that it comes from.
  const Told choose = [this](int id) {
    post([this, bar = state_->widget, id] {
      if (bar && chosen) chosen(id);
    });
  };
  const Told highlight = [this](int id) {
    if (highlighted) highlighted(id);
  };
  for (std::size_t i = 0; i < items.size(); ++i) {
    const MenuItem name = items[i].popup ? subMenu(items[i].text, {}, items[i].id) : items[i];
    QAction* action = addItem(*bar, name, choose, highlight);
    action->setEnabled(items[i].enabled);
    QMenu* menu = action->menu();
    if (!menu) continue;
    QObject::connect(menu, &QMenu::aboutToShow, menu, [this, menu, i, choose, highlight] {
      if (opening) opening(int(i));
      if (i < items.size()) fill(*menu, items[i].children, choose, highlight);
    });
    QObject::connect(menu, &QMenu::aboutToHide, menu, [highlight] { highlight(0); });
  }
}

void MenuBar::open() {
  QMenuBar* bar = state_->widget;
  if (!bar || !bar->isVisible()) return;
  for (QAction* action : bar->actions())
    if (action->menu() && action->isEnabled()) return bar->setActiveAction(action);
}

int runPopupMenu(const Window& owner, const MenuItems& items, Point at, const Told& highlighted) {
  std::vector<int> commands;
  collectCommands(items, commands);
  if (const auto answer = answerDesk().menu(commands)) return *answer;

  int result = 0;
  const auto open = std::make_shared<bool>(true);
  QMenu menu(widgetOf(owner));
  fill(
      menu, items, [&](int id) { result = id; }, highlighted);
  // The choice follows the closing.
  QObject::connect(&menu, &QMenu::aboutToHide, &menu, [open] { post([open] { *open = false; }); });
  menu.popup(toQt(at));
  handleEventsUntil([&] { return !*open; });
  if (highlighted) highlighted(0);
  return result;
}

}  // namespace fv
