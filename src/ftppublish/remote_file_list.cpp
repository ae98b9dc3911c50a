#include "ftppublish/remote_file_list.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "ftppublish/resource_library.h"
#include "platform/desktop/look/theme.h"
#include "platform/desktop/windows/event_loop.h"
#include "platform/desktop/windows/menu.h"
#include "platform/files/ascii.h"
#include "platform/files/clock.h"
#include "shared/string_ids.h"

namespace fv::ftppublish {

namespace {

enum MenuCommand : int { DeleteItem = 32774, RenameItem = 32775, OpenItem = 32777 };

constexpr int DragReach = 4;  // a hand that only clicks isn't quite still
constexpr int ScrollTimer = 1, ScrollPause = 60;
constexpr int TypingPause = 1000;

}  // namespace

RemoteFileList::RemoteFileList(const Dialog& dialog, int area, ListActions actions)
    : dialog_(dialog), actions_(std::move(actions)) {
  CanvasHandlers handlers;
  handlers.paint = [this](const PaintRequest& request) { paint(request); };
  handlers.mouse = [this](const MouseEvent& event) { mouse(event); };
  handlers.key = [this](const KeyEvent& event) { return key(event); };
  handlers.character = [this](const CharacterEvent& event) { return character(event); };
  handlers.focus = [this](const FocusEvent&) { canvas_.invalidate(); };
  handlers.resized = [this](const ResizeEvent&) { arrange(); };
  handlers.captureLost = [this] { endDrag(); };
  handlers.scrolled = [this](const ScrollEvent& event) {
    (event.horizontal ? scroll_.x : scroll_.y) = event.position;
    arrange();
  };
  handlers.timer = [this](const TimerEvent&) {
    const int row = layout_.cell().height;
    if (pointer_.y < layout_.headerHeight() + row / 2) scrollBy(-row);
    if (pointer_.y > canvas_.size().height - row / 2) scrollBy(row);
  };
  canvas_ = createCanvasIn(dialog, area, std::move(handlers));
  arrange();
}

RemoteFileList::~RemoteFileList() { canvas_.destroy(); }

// ---- Items

void RemoteFileList::show(std::vector<RemoteItem> items) {
  endRename(false);
  items_ = std::move(items);
  sortItems(items_, order_);
  selected_.clear();
  current_ = anchor_ = 0;
  scroll_ = {};
  arrange();
}

void RemoteFileList::addNewFolder(RemoteItem folder) {
  items_.push_back(std::move(folder));
  arrange();
  select(count() - 1, {});
  canvas_.focus();
  beginRename(count() - 1);
}

int RemoteFileList::indexOf(int number) const {
  const auto found = std::ranges::find(items_, number, &RemoteItem::number);
  return found == items_.end() ? -1 : int(found - items_.begin());
}

const RemoteItem* RemoteFileList::find(int number) const {
  const int index = indexOf(number);
  return index < 0 ? nullptr : &items_[std::size_t(index)];
}

bool RemoteFileList::hasName(std::string_view name) const {
  return std::ranges::find(items_, name, &RemoteItem::name) != items_.end();
}

std::vector<const RemoteItem*> RemoteFileList::selection() const {
  std::vector<const RemoteItem*> found;
  for (const RemoteItem& item : items_)
    if (selected_.contains(item.number)) found.push_back(&item);
  return found;
}

void RemoteFileList::select(int index, const Modifiers& modifiers) {
  if (index < 0 || index >= count()) {
    if (!modifiers.control && !modifiers.shift) selected_.clear();
    return canvas_.invalidate();
  }
  const int number = items_[std::size_t(index)].number;
  if (modifiers.control && !modifiers.shift) {
    if (!selected_.erase(number)) selected_.insert(number);
    anchor_ = index;
  } else {
    if (!modifiers.control) selected_.clear();
    if (!modifiers.shift) anchor_ = index;
    for (int i = std::min(anchor_, index); i <= std::max(anchor_, index); ++i)
      selected_.insert(items_[std::size_t(i)].number);
  }
  current_ = index;
  scrollTo(index);
}

void RemoteFileList::openCurrent() {
  if (current_ < count() && items_[std::size_t(current_)].folder)
    later([this, number = items_[std::size_t(current_)].number] { actions_.open(number); });
}

// An action may show other items, and the present handler still looks at these.
void RemoteFileList::later(std::function<void()> work) {
  post([alive = std::weak_ptr(alive_), work = std::move(work)] {
    if (!alive.expired()) work();
  });
}

// ---- Places

void RemoteFileList::setView(ItemView view) {
  if (view == layout_.view) return;
  endRename(false);
  layout_.view = view;
  scroll_ = {};
  arrange();
  scrollTo(current_);
}

void RemoteFileList::arrange() {
  layout_.shown = canvas_.size();
  layout_.count = count();
  const Size content = layout_.content();
  const Size room{layout_.shown.width, layout_.shown.height - layout_.headerHeight()};
  scroll_.x = std::clamp(scroll_.x, 0, std::max(0, content.width - room.width));
  scroll_.y = std::clamp(scroll_.y, 0, std::max(0, content.height - room.height));
  // A bar that comes takes room, and so the canvas is arranged once more.
  const auto bar = [&](bool horizontal, int length, int page, int step, int position) {
    if (length > page) {
      canvas_.setScrollBar(horizontal, {0, length, page, step}, position);
    } else {
      canvas_.hideScrollBar(horizontal);
    }
  };
  bar(false, layout_.view == ItemView::List ? 0 : content.height, room.height, layout_.cell().height, scroll_.y);
  bar(true, layout_.scrollsSideways() ? content.width : 0, room.width, layout_.cell().height, scroll_.x);
  canvas_.invalidate();
  tellReaders();
}

// Screen readers find the items on show, and hear the one with the focus.
void RemoteFileList::tellReaders() {
  std::vector<CanvasPart> parts;
  const Rect room{0, layout_.headerHeight(), layout_.shown.width, layout_.shown.height};
  for (int i = 0; i < count(); ++i) {
    const RemoteItem& item = items_[std::size_t(i)];
    CanvasPart part;
    part.area = onCanvas(layout_.placeOf(i)).intersected(room);
    if (part.area.empty()) continue;
    part.name = item.name;
    for (const ItemColumn column : {ItemColumn::Size, ItemColumn::Type, ItemColumn::Modified}) {
      const std::string text = itemText(item, column);
      if (!text.empty()) part.description.append(part.description.empty() ? "" : ", ").append(text);
    }
    part.checked = selected_.contains(item.number);
    part.press = [this, i] { select(i, {}); };
    parts.push_back(std::move(part));
  }
  canvas_.setParts(std::move(parts));
  canvas_.setName(textOf(StringId::FtpWindowTip), current_ < count() ? items_[std::size_t(current_)].name : "");
}

Point RemoteFileList::inContent(Point p) const { return {p.x + scroll_.x, p.y + scroll_.y - layout_.headerHeight()}; }

Rect RemoteFileList::onCanvas(const Rect& place) const {
  const int x = -scroll_.x, y = layout_.headerHeight() - scroll_.y;
  return {place.left + x, place.top + y, place.right + x, place.bottom + y};
}

void RemoteFileList::scrollTo(int index) {
  if (index < 0 || index >= count()) return;
  const Rect place = layout_.placeOf(index);
  const int height = layout_.shown.height - layout_.headerHeight();
  scroll_.y = std::clamp(scroll_.y, std::min(place.top, std::max(0, place.bottom - height)), place.top);
  if (layout_.view != ItemView::Details)
    scroll_.x = std::clamp(scroll_.x, std::min(place.left, std::max(0, place.right - layout_.shown.width)), place.left);
  arrange();
}

void RemoteFileList::scrollBy(int pixels) {
  (layout_.view == ItemView::List ? scroll_.x : scroll_.y) += pixels;
  arrange();
}

// ---- Mouse

void RemoteFileList::mouse(const MouseEvent& event) {
  pointer_ = event.position;
  switch (event.action) {
    case MouseAction::Press:
      return press(event);
    case MouseAction::DoubleClick:
      if (event.button == MouseButton::Left && layout_.itemAt(inContent(event.position)) == current_) openCurrent();
      return;
    case MouseAction::Move:
      return moveWhileHeld(event);
    case MouseAction::Release:
      return release(event);
    case MouseAction::Leave:
      return;
  }
}

void RemoteFileList::press(const MouseEvent& event) {
  canvas_.focus();
  pressedAt_ = event.position;
  if (event.position.y < layout_.headerHeight()) return pressHeader(event.position);
  const int index = layout_.itemAt(inContent(event.position));
  const bool isSelected = index >= 0 && selected_.contains(items_[std::size_t(index)].number);
  // A press on one of several keeps them all: they may be dragged, or get a menu.
  if (!isSelected || event.modifiers.control || event.modifiers.shift) {
    select(index, event.modifiers);
  } else {
    current_ = index;
    canvas_.invalidate();
  }
  if (index >= 0) drag_ = Drag::Begun;
}

void RemoteFileList::pressHeader(Point at) {
  column_ = layout_.columnEndAt(at.x + scroll_.x);
  if (column_ >= 0) {
    drag_ = Drag::ColumnEnd;
    return canvas_.capture();
  }
  for (int i = 0; i < ItemColumns; ++i) {
    const Rect place = layout_.columnPlace(ItemColumn(i));
    if (!place.contains({at.x + scroll_.x, at.y})) continue;
    order_ = {ItemColumn(i), order_.column != ItemColumn(i) || !order_.ascending};
    const int current = current_ < count() ? items_[std::size_t(current_)].number : 0;
    sortItems(items_, order_);
    current_ = anchor_ = std::max(0, indexOf(current));
    return arrange();
  }
}

void RemoteFileList::moveWhileHeld(const MouseEvent& event) {
  if (drag_ == Drag::None) {
    const bool onEnd =
        event.position.y < layout_.headerHeight() && layout_.columnEndAt(event.position.x + scroll_.x) >= 0;
    return canvas_.setPointer(onEnd ? PointerShape::LeftRight : PointerShape::Arrow);
  }
  if (drag_ == Drag::ColumnEnd) {
    const int left = layout_.columnPlace(ItemColumn(column_)).left;
    layout_.columns[std::size_t(column_)] = std::clamp(event.position.x + scroll_.x - left, 40, 1200);
    return arrange();
  }
  const bool far =
      std::abs(event.position.x - pressedAt_.x) > DragReach || std::abs(event.position.y - pressedAt_.y) > DragReach;
  if (drag_ == Drag::Begun && far) {
    drag_ = Drag::Items;
    canvas_.capture();
    canvas_.startTimer(ScrollTimer, ScrollPause);
  }
  if (drag_ == Drag::Items) canvas_.invalidate();
}

void RemoteFileList::release(const MouseEvent& event) {
  const Drag before = drag_;
  endDrag();
  const int index = layout_.itemAt(inContent(event.position));
  if (before == Drag::Items) return drop(canvas_.area().contains(event.position) ? index : -1);
  if (before == Drag::ColumnEnd || event.position.y < layout_.headerHeight()) return;
  if (event.button == MouseButton::Right) return openMenu(canvas_.toScreen(event.position));
  // Nothing was dragged: the press was meant for this one alone.
  if (index >= 0 && !event.modifiers.control && !event.modifiers.shift) select(index, {});
}

void RemoteFileList::endDrag() {
  const Drag before = std::exchange(drag_, Drag::None);
  if (before == Drag::None) return;
  canvas_.stopTimer(ScrollTimer);
  if (canvas_.hasCapture()) canvas_.releaseCapture();
  canvas_.invalidate();
}

void RemoteFileList::drop(int target) {
  if (target < 0 || !items_[std::size_t(target)].folder) return;
  const int number = items_[std::size_t(target)].number;
  if (selected_.contains(number)) {
    showBox(StringId::FtpMoveIntoItself, BoxOk | BoxInformation);
  } else {
    later([this, number] { actions_.moveSelection(number); });
  }
}

void RemoteFileList::openMenu(Point at) {
  const std::vector<const RemoteItem*> chosen = selection();
  if (chosen.empty()) return;
  const bool one = chosen.size() == 1;
  const auto item = [](StringId text, int id, bool enabled) {
    return MenuItem{.text = std::string(textOf(text)), .id = id, .enabled = enabled};
  };
  const MenuItems items = {item(StringId::FtpOpenItem, OpenItem, one && chosen.front()->folder), menuSeparator(),
                           item(StringId::FtpDeleteItem, DeleteItem, true),
                           item(StringId::FtpRenameItem, RenameItem, one)};
  const int command = runPopupMenu(dialog_.window(), items, at);
  if (command == OpenItem) openCurrent();
  if (command == RenameItem) beginRename(current_);
  if (command == DeleteItem) later([this] { actions_.deleteSelection(); });
}

// ---- Keys

bool RemoteFileList::key(const KeyEvent& event) {
  if (!event.down) return false;
  if (drag_ != Drag::None && event.key == Key::Escape) {
    endDrag();
    return true;
  }
  switch (event.key) {
    case Key::Left:
    case Key::Right:
    case Key::Up:
    case Key::Down:
    case Key::PageUp:
    case Key::PageDown:
    case Key::Home:
    case Key::End:
      select(layout_.itemBeside(current_, event.key), {.shift = event.modifiers.shift});
      return true;
    case Key::Enter:
      openCurrent();
      return true;
    case Key::Delete:
      if (!selected_.empty()) later([this] { actions_.deleteSelection(); });
      return true;
    case Key::F2:
      beginRename(current_);
      return true;
    case Key::Menu: {
      const Rect place = count() > 0 ? onCanvas(layout_.placeOf(current_)) : Rect{};
      openMenu(canvas_.toScreen({place.left + 24, place.bottom}));
      return true;
    }
    default:
      return false;
  }
}

bool RemoteFileList::character(const CharacterEvent& event) {
  if (event.character <= ' ' || event.character > 126 || event.modifiers.control || event.modifiers.alt) return false;
  const std::int64_t now = clock().milliseconds();
  if (now - typedAt_ > TypingPause) typed_.clear();
  typedAt_ = now;
  typed_ += char(event.character);
  // The first letter again leads to the next name that begins with it.
  const int from = typed_.size() == 1 ? current_ + 1 : current_;
  for (int i = 0; i < count(); ++i) {
    const int index = (from + i) % count();
    const std::string& name = items_[std::size_t(index)].name;
    if (name.size() < typed_.size() || !sameAscii(std::string_view(name).substr(0, typed_.size()), typed_)) continue;
    select(index, {});
    break;
  }
  return true;
}

// ---- Names

void RemoteFileList::beginRename(int index) {
  endRename(false);
  if (index < 0 || index >= count()) return;
  scrollTo(index);
  ControlDescription field;
  field.kind = ControlKind::Edit;
  field.id = 1;
  editor_ = createHosted(canvas_, field, *this);
  edited_ = items_[std::size_t(index)].number;
  Rect place = onCanvas(layout_.placeOf(index));
  if (layout_.view == ItemView::Details) place.right = place.left + layout_.columns[0];
  if (layout_.view == ItemView::LargeIcons) {
    place.top += LargeIcon + 2 * theme().measures.unit;
  } else {
    place.left += theme().measures.icon + theme().measures.rowGap;
  }
  placeHosted(editor_, place);
  editor_.setText(items_[std::size_t(index)].name);
  offered_ = editor_.text();
  editor_.setName(textOf(StringId::FtpRenameItem));
  editor_.show(true);
  editor_.focus();
  editor_.selectText();
}

void RemoteFileList::endRename(bool accepted) {
  if (!editor_) return;
  const Control editor = std::exchange(editor_, {});
  const std::string name = editor.text();
  const bool hadFocus = editor.hasFocus();
  destroyHosted(editor);
  if (hadFocus) canvas_.focus();
  const int index = indexOf(edited_);
  if (index < 0) return;
  const RemoteItem& item = items_[std::size_t(index)];
  const bool wanted = accepted && !name.empty();
  if (!item.exists) {
    if (wanted) later([this, name] { actions_.createFolder(name); });
    items_.erase(items_.begin() + index);
    current_ = anchor_ = 0;
    arrange();
  } else if (wanted && name != offered_) {
    later([this, name, number = edited_] { actions_.rename(number, name); });
  }
}

void RemoteFileList::command(Control, int notification) {
  if (notification == FocusLost) endRename(true);
}

bool RemoteFileList::key(Control, const KeyEvent& event) {
  if (event.key != Key::Enter && event.key != Key::Escape) return false;
  if (event.down) endRename(event.key == Key::Enter);
  return true;
}

}  // namespace fv::ftppublish
