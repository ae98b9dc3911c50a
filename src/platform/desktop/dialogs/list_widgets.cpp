/*
 * Builds the combo boxes and list boxes of dialogs on Qt's widgets. Both use one delegate for
 * their entries, which leaves plain text to Qt, sets tabbed text in columns or calls the program's
 * painter. Signals from the widgets become notifications on the control's state, which the widgets
 * and the delegate hold by reference, so it must outlive them. For a combo the order matters:
 * opening is reported before the list shows, closing only after a choice has been reported.
 */
#include <algorithm>

#include <QComboBox>
#include <QLineEdit>
#include <QListView>
#include <QStandardItemModel>
#include <QStylePainter>
#include <QStyledItemDelegate>
#include <QTimer>
#include <QWheelEvent>

#include "platform/desktop/dialogs/qt_control_widgets.h"
#include "platform/desktop/dialogs/spoken_controls.h"
#include "platform/desktop/look/qt_theme.h"
#include "platform/desktop/windows/canvas_text.h"
#include "platform/graphics/pixels/qt_values.h"

namespace fv {

namespace {

// Entries of lists and of opened combos: text in columns, or the program's own painting.
class EntryDelegate : public QStyledItemDelegate {
 public:
  EntryDelegate(ControlState& control, QObject* parent) : QStyledItemDelegate(parent), control_(control) {}

  QSize sizeHint(const QStyleOptionViewItem& option, const QModelIndex& index) const override {
    QSize size = QStyledItemDelegate::sizeHint(option, index);
    constexpr int Sample = 64;  // as wide as they get, with the gap to the name behind it
    // The program's painter may need more room than the plain text, so the hint is widened by a
    // fixed amount.
    if (control_.paintEntry) size.rwidth() += Sample;
    return size;
  }

  void paint(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& index) const override {
    if (!control_.paintEntry && control_.about.columns.empty())
      return QStyledItemDelegate::paint(painter, option, index);
    QStyleOptionViewItem item = option;
    initStyleOption(&item, index);
    const QStyle* style = item.widget->style();
    const int margin = style->pixelMetric(QStyle::PM_FocusFrameHMargin, nullptr, item.widget) + 1;
    const QRect place =
        style->subElementRect(QStyle::SE_ItemViewItemText, &item, item.widget).adjusted(margin, 0, -margin, 0);
    // Takes the text out before the style draws, so the style paints background, selection and
    // tick, and the text isn't drawn twice.
    const QString text = std::exchange(item.text, {});
    style->drawControl(QStyle::CE_ItemViewItem, &item, painter, item.widget);
    const bool selected = item.state & QStyle::State_Selected;
    const bool enabled = item.state & QStyle::State_Enabled;
    const Color color = theme()[!enabled ? Role::TextOff : selected ? Role::OnTint : Role::Text];
    if (control_.paintEntry) {
      // The painter gets a surface whose origin is the entry's corner, hence the rect that begins
      // at 0, 0.
      paintThrough(*painter, place, [&](Surface& surface) {
        control_.paintEntry(surface, {.index = index.row(),
                                      .rect = {0, 0, place.width(), place.height()},
                                      .selected = selected,
                                      .enabled = enabled,
                                      .text = color});
      });
    } else {
      painter->save();
      painter->setPen(toQt(color));
      painter->setFont(item.font);
      paintColumns(*painter, place, text);
      painter->restore();
    }
  }

 private:
  void paintColumns(QPainter& painter, const QRect& place, const QString& text) const {
    // Stops count in average letter widths from the left edge. With stops 10 and 20 and a unit of
    // 7, the cells begin at 0, 70 and 140; the first ends at 63, one unit short of the next, and
    // the last runs to the right edge.
    const QStringList cells = text.split('\t');
    const int unit = painter.fontMetrics().averageCharWidth();
    for (qsizetype i = 0; i < cells.size(); ++i) {
      const auto stop = [&](qsizetype column) {
        const auto& stops = control_.about.columns;
        // A cell beyond the last stop begins at the right edge and so has no width.
        return column == 0                        ? place.left()
               : column > qsizetype(stops.size()) ? place.right()
                                                  : place.left() + stops[std::size_t(column - 1)] * unit;
      };
      const int end = i + 1 < cells.size() ? stop(i + 1) - unit : place.right();
      const QRect cell(stop(i), place.top(), std::max(0, end - stop(i)), place.height());
      painter.drawText(cell, Qt::AlignVCenter | Qt::TextSingleLine,
                       painter.fontMetrics().elidedText(cells[i], Qt::ElideRight, cell.width()));
    }
  }

  ControlState& control_;
};

class ChoiceBox : public QComboBox {
 public:
  ChoiceBox(ControlState& control, QWidget* parent) : QComboBox(parent), control_(control) {
    setItemDelegate(new EntryDelegate(control, this));
    setMaxVisibleItems(16);
    // Keeps the field's width independent of its longest entry; the opened list is widened
    // instead.
    setSizeAdjustPolicy(AdjustToMinimumContentsLengthWithIcon);
    setInsertPolicy(NoInsert);
    setFocusPolicy(Qt::StrongFocus);  // the toolkit's own takes the focus with the wheel, too
    // Qt sends this when the user picks an entry, also the current one again, and not when the
    // program sets the index.
    connect(this, &QComboBox::activated, this, [this] {
      chosen_ = true;
      control_.report(Chosen);
    });
    connect(this, &QComboBox::highlighted, this, [this](int index) {
      if (open_ && control_.watchEntry) control_.watchEntry(index);
    });
    connect(this, &QComboBox::currentIndexChanged, this, [this] {
      // With the list closed, arrow keys change the value without a popup to read from, so the new
      // value is described here. Without focus or a screen reader there is nothing to tell.
      if (!hasFocus() || open_ || !hasScreenReader()) return;
      describeFocused(control_);
      // They read the entry that is selected in the list, also in a closed one.
      view()->setCurrentIndex(model()->index(currentIndex(), modelColumn(), rootModelIndex()));
    });
  }

  void showPopup() override {
    // Told before the list is measured, so entries that the listener fills in now count for its
    // width.
    control_.report(ListOpened);
    chosen_ = false;
    open_ = true;
    // Names that are longer than the field are seen whole in the list.
    view()->setMinimumWidth(std::min(480, view()->sizeHintForColumn(0) + 2 * view()->frameWidth() + 24));
    QComboBox::showPopup();
  }
  void hidePopup() override {
    QComboBox::hidePopup();
    // Qt may hide a popup that isn't open; the flag lets the closing be told once per opening.
    if (!std::exchange(open_, false)) return;
    // An index of -1 tells the watcher that no entry is under the pointer any more.
    if (control_.watchEntry) control_.watchEntry(-1);
    // The toolkit tells the choice only after the list has closed.
    QTimer::singleShot(0, this, [this] {
      // By now a choice has set its flag. The listener hears Chosen and then ListClosed, or
      // ListCancelled and then ListClosed.
      if (!chosen_) control_.report(ListCancelled);
      control_.report(ListClosed);
    });
  }

 protected:
  void paintEvent(QPaintEvent* event) override {
    // An editable box shows its text in a line edit, which paints itself, so the program's painter
    // is left out there.
    if (!control_.paintEntry || isEditable()) return QComboBox::paintEvent(event);
    QStylePainter painter(this);
    QStyleOptionComboBox option;
    initStyleOption(&option);
    painter.drawComplexControl(QStyle::CC_ComboBox, option);
    const QRect field = style()->subControlRect(QStyle::CC_ComboBox, &option, QStyle::SC_ComboBoxEditField, this);
    const Color color = theme()[isEnabled() ? Role::Text : Role::TextOff];
    paintThrough(painter, field, [&](Surface& surface) {
      // The index is -1 while nothing is chosen, and the painter has to cope with that.
      control_.paintEntry(surface, {.index = currentIndex(),
                                    .rect = {0, 0, field.width(), field.height()},
                                    .enabled = isEnabled(),
                                    .inField = true,
                                    .text = color});
    });
  }
  // The toolkit's own takes it, and has a menu only for a field.
  void contextMenuEvent(QContextMenuEvent* event) override {
    isEditable() ? QComboBox::contextMenuEvent(event) : event->ignore();
  }
  // An ignored event goes on to the parent, so a page under the pointer can scroll.
  void wheelEvent(QWheelEvent* event) override { event->ignore(); }  // a closed list keeps its value

 private:
  ControlState& control_;
  bool open_ = false;
  bool chosen_ = false;
};

class ListBox : public QListView {
 public:
  ListBox(ControlState& control, QWidget* parent) : QListView(parent) {
    auto* entries = new QStandardItemModel(this);
    // Must come before the connection to the selection model, because setting a model gives the
    // view a new one.
    setModel(entries);
    setItemDelegate(new EntryDelegate(control, this));
    setEditTriggers(NoEditTriggers);
    setUniformItemSizes(true);
    // Where entries have ticks, the ticks carry the choice of several, and the selection is just
    // the current row.
    const bool several = control.about.several && !control.about.ticks;
    setSelectionMode(several ? ExtendedSelection : SingleSelection);
    connect(selectionModel(), &QItemSelectionModel::selectionChanged, this, [&control] { control.report(Chosen); });
    connect(this, &QListView::doubleClicked, this, [&control] { control.report(DoubleClicked); });
    // A tick changes the item and not the selection, so it needs a signal of its own to be
    // reported as a choice.
    if (control.about.ticks)
      connect(entries, &QStandardItemModel::itemChanged, this, [&control] { control.report(Chosen); });
  }
};

}  // namespace

QWidget* makeCombo(ControlState& control, QWidget* parent) {
  auto* combo = new ChoiceBox(control, parent);
  if (control.about.editable) {
    combo->setEditable(true);
    // An editable combo completes what is typed by default, which would put letters into the field
    // that the user didn't type.
    combo->setCompleter(nullptr);
    if (control.about.maxLength > 0) combo->lineEdit()->setMaxLength(control.about.maxLength);
    // Sent for the user's typing and not when the program sets the text, so filling the field
    // causes no report.
    QObject::connect(combo->lineEdit(), &QLineEdit::textEdited, combo, [&control] { control.report(Changed); });
  }
  return combo;
}

QWidget* makeList(ControlState& control, QWidget* parent) { return new ListBox(control, parent); }

}  // namespace fv
