/*
 * Gives lists, combos and tab controls one common set of calls for their entries. Each call locks
 * the handle and then takes one of two ways: a tab control is asked through its QTabBar, a list or
 * combo through the item model from entries(). Changes to entries and choices run under a Quiet
 * guard, because report() drops what comes while the control is quiet. Where an index is checked
 * against count(), the check also covers a control that is gone, since its count is 0.
 */
#include <algorithm>

#include <QAbstractItemView>
#include <QComboBox>
#include <QListView>
#include <QStandardItemModel>
#include <QTabBar>

#include "platform/desktop/dialogs/qt_control.h"
#include "platform/graphics/pixels/qt_values.h"

namespace fv {

// Lists and combos keep them in the same way, tab controls in their own.
static constexpr int dataRole = Qt::UserRole + 1;

int Control::count() const {
  const auto c = state_.lock();
  if (const auto* tabs = widgetAs<QTabBar>(c)) return tabs->count();
  const auto* entries = c ? c->entries() : nullptr;
  return entries ? entries->rowCount() : 0;
}

int Control::add(std::string_view text, std::int64_t data) const {
  // In a sorted list a binary search moves index down to the place. With Ant, Bee, Cow and a new
  // Bee, middle is 1 and first becomes 2; then Cow is greater and index becomes 2, so the new
  // entry lands behind its equal. The search relies on the entries being in locale order already,
  // which an insert() at a place of the caller's choice can upset.
  int index = count();
  const auto c = state_.lock();
  if (c && c->about.sorted) {
    int first = 0;
    const QString wanted = toQt(text);
    while (first < index) {
      const int middle = (first + index) / 2;
      if (QString::localeAwareCompare(toQt(entry(middle)), wanted) <= 0)
        first = middle + 1;
      else
        index = middle;
    }
  }
  insert(index, text, data);
  return index;
}

void Control::insert(int index, std::string_view text, std::int64_t data) const {
  const auto c = state_.lock();
  if (!c) return;
  const Quiet quiet(*c);
  // A negative index appends, and one past the end is cut back to the end.
  index = index < 0 ? count() : std::min(index, count());
  if (auto* tabs = widgetAs<QTabBar>(c)) {
    tabs->insertTab(index, toQt(text));
    tabs->setTabData(index, qlonglong(data));
    return;
  }
  auto* entries = c->entries();
  if (!entries) return;
  // Read before the row goes in, because a combo may choose an entry during the insertion and the
  // old state would be lost.
  const int chosen = selected();
  auto* item = new QStandardItem(toQt(text));
  item->setData(qlonglong(data), dataRole);
  if (c->about.ticks) item->setCheckable(true);
  // From here on the model owns the item.
  entries->insertRow(index, item);
  // The toolkit chooses the first entry of a closed list by itself.
  if (widgetAs<QComboBox>(c) && chosen < 0) select(-1);
}

void Control::remove(int index) const {
  const auto c = state_.lock();
  if (!c || index < 0 || index >= count()) return;
  const Quiet quiet(*c);
  // Read before the row goes, as the toolkit may move the choice to a neighbour. Removing the
  // chosen entry leaves a list or combo without a choice, while a tab control picks its next tab
  // itself.
  const int chosen = selected();
  if (auto* tabs = widgetAs<QTabBar>(c)) return tabs->removeTab(index);
  c->entries()->removeRow(index);
  if (chosen == index) select(-1);
}

void Control::clear() const {
  const auto c = state_.lock();
  if (!c) return;
  const Quiet quiet(*c);
  if (auto* tabs = widgetAs<QTabBar>(c))
    while (tabs->count() > 0) tabs->removeTab(0);
  if (auto* entries = c->entries()) entries->removeRows(0, entries->rowCount());
}

std::string Control::entry(int index) const {
  const auto c = state_.lock();
  // An index in range proves that the control exists and has entries, so what follows needs no
  // check for null.
  if (index < 0 || index >= count()) return {};
  if (const auto* tabs = widgetAs<QTabBar>(c)) return fromQt(tabs->tabText(index));
  return fromQt(c->entries()->item(index)->text());
}

std::int64_t Control::data(int index) const {
  const auto c = state_.lock();
  if (index < 0 || index >= count()) return 0;
  if (const auto* tabs = widgetAs<QTabBar>(c)) return tabs->tabData(index).toLongLong();
  return c->entries()->item(index)->data(dataRole).toLongLong();
}

void Control::setData(int index, std::int64_t data) const {
  const auto c = state_.lock();
  if (index < 0 || index >= count()) return;
  const Quiet quiet(*c);
  if (auto* tabs = widgetAs<QTabBar>(c))
    tabs->setTabData(index, qlonglong(data));
  else
    c->entries()->item(index)->setData(qlonglong(data), dataRole);
}

int Control::find(std::string_view text) const {
  const QString wanted = toQt(text);
  for (int i = 0; i < count(); ++i)
    if (wanted.compare(toQt(entry(i)), Qt::CaseInsensitive) == 0) return i;
  return -1;
}

// Begins behind the entry that is given and goes round.
int Control::findPrefix(std::string_view text, int after) const {
  const QString wanted = toQt(text);
  const int entries = count();
  for (int i = 1; i <= entries; ++i) {
    // With 4 entries and after = 2 the order is 3, 0, 1, 2, so the given entry itself comes last.
    // An empty list never enters the loop, which keeps the division from meeting 0.
    const int index = (std::max(after, -1) + i) % entries;
    if (toQt(entry(index)).startsWith(wanted, Qt::CaseInsensitive)) return index;
  }
  return -1;
}

int Control::selected() const {
  const auto c = state_.lock();
  if (const auto* combo = widgetAs<QComboBox>(c)) return combo->currentIndex();
  if (const auto* tabs = widgetAs<QTabBar>(c)) return tabs->currentIndex();
  if (const auto* list = widgetAs<QListView>(c)) {
    // With several choices this is the first that the selection model names, which need not be the
    // topmost. Ticks play no part here.
    const QModelIndexList chosen = list->selectionModel()->selectedRows();
    return chosen.isEmpty() ? -1 : chosen.first().row();
  }
  return -1;
}

void Control::select(int index) const {
  const auto c = state_.lock();
  if (!c) return;
  if (index < 0 || index >= count()) index = -1;
  const Quiet quiet(*c);
  if (auto* combo = widgetAs<QComboBox>(c)) {
    combo->setCurrentIndex(index);
    // An editable combo can hold typed text beside its choice, so taking the choice away empties
    // the field too.
    if (index < 0 && combo->isEditable()) combo->clearEditText();
  } else if (auto* tabs = widgetAs<QTabBar>(c)) {
    tabs->setCurrentIndex(index);
  } else if (auto* list = widgetAs<QListView>(c)) {
    // This drops the current entry as well as the choice, so current() gives -1 afterwards.
    if (index < 0) return list->selectionModel()->clear();
    const QModelIndex entry = list->model()->index(index, 0);
    list->selectionModel()->setCurrentIndex(entry, QItemSelectionModel::ClearAndSelect);
    list->scrollTo(entry);
  }
}

bool Control::isSelected(int index) const {
  const auto c = state_.lock();
  const auto* list = widgetAs<QListView>(c);
  // Combos and tab controls have one choice at most. The test for 0 keeps -1 from matching
  // "nothing chosen".
  if (!list) return index >= 0 && index == selected();
  if (index < 0 || index >= count()) return false;
  if (c->about.ticks) return c->entries()->item(index)->checkState() == Qt::Checked;
  return list->selectionModel()->isSelected(list->model()->index(index, 0));
}

void Control::setSelected(int index, bool selected) const {
  const auto c = state_.lock();
  auto* list = widgetAs<QListView>(c);
  if (!list || index >= count()) return;
  const Quiet quiet(*c);
  const int first = index < 0 ? 0 : index;
  // With 5 entries, -1 covers 0 up to 5 and 3 covers 3 up to 4; the end is not included.
  const int end = index < 0 ? count() : index + 1;
  for (int i = first; i < end; ++i) {
    if (c->about.ticks)
      c->entries()->item(i)->setCheckState(selected ? Qt::Checked : Qt::Unchecked);
    else
      list->selectionModel()->select(list->model()->index(i, 0),
                                     selected ? QItemSelectionModel::Select : QItemSelectionModel::Deselect);
  }
}

int Control::current() const {
  const auto* list = widgetAs<QListView>(state_.lock());
  return list ? list->currentIndex().row() : selected();
}

int Control::top() const {
  const auto* list = widgetAs<QListView>(state_.lock());
  // Asks for the entry one pixel inside the corner. An empty list gives row -1 there, which
  // becomes 0.
  return list ? std::max(0, list->indexAt({1, 1}).row()) : 0;
}

void Control::setTop(int index) const {
  if (auto* list = widgetAs<QListView>(state_.lock()))
    list->scrollTo(list->model()->index(index, 0), QAbstractItemView::PositionAtTop);
}

void Control::setEntryPainter(std::function<void(Surface&, const EntryPaint&)> paint) const {
  if (const auto c = state_.lock()) c->paintEntry = std::move(paint);
  repaint();
}

void Control::watchEntries(std::function<void(int index)> watch) const {
  if (const auto c = state_.lock()) c->watchEntry = std::move(watch);
}

}  // namespace fv
