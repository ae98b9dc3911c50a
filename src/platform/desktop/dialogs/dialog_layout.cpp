/*
 * Works out how large a dialog has to be and gives its widgets their places, from a tree of
 * LayoutNode. First size() gathers in shared_ the widths that labels, fields and columns have in
 * common, then it settles the width and walks the tree for the height. After repeating this for
 * the width it is given, place() walks once more and moves the widgets. Both walks run through the
 * same methods with a flag, so measuring and placing agree. Rows and columns read the shared
 * widths, so these must be gathered before the walks.
 */
#include <QAbstractItemView>
#include <QDialogButtonBox>
#include <QFontMetrics>
#include <QLabel>
#include <QPushButton>
#include <QStyle>
#include <algorithm>

#include "platform/desktop/dialogs/qt_control.h"
#include "platform/desktop/dialogs/qt_dialog_layout.h"
#include "platform/desktop/look/theme.h"

namespace fv {

namespace {

constexpr int panelMargin = 14;
constexpr int choiceHeight = 22;
constexpr int ringRoom = 3;  // a choice keeps this free on its left for the focus ring

bool isChoice(const ControlState& c) {
  return c.about.kind == ControlKind::Check || c.about.kind == ControlKind::Radio;
}

bool isWords(const ControlState& c) { return c.about.kind == ControlKind::Label; }

bool isDrawn(const ControlState& c) { return c.about.kind == ControlKind::Area; }

bool isTall(const ControlState& c) {
  return c.about.kind == ControlKind::List || c.about.kind == ControlKind::Area ||
         (c.about.kind == ControlKind::Edit && c.about.lines > 1);
}

// Fields that take the width of the column of fields.
bool sharesWidth(const ControlState& c) {
  return (c.about.kind == ControlKind::Edit && !c.about.number && !c.about.bare && c.about.width == 0) ||
         c.about.kind == ControlKind::Combo || c.about.kind == ControlKind::List;
}

bool isRow(const LayoutNode& node) { return node.kind == PartKind::Row || node.kind == PartKind::FieldRow; }

// For rows, whose parts are single controls. Positions in the result count only what is visible:
// when a label is hidden, the control after it becomes the first.
std::vector<ControlState*> shownControls(const LayoutNode& row) {
  std::vector<ControlState*> controls;
  for (const LayoutNode& part : row.parts)
    if (part.isVisible()) controls.push_back(part.control);
  return controls;
}

// Such a label stands in the column of labels, and what follows begins at the column of fields.
// Two plain labels side by side are just words, but a soft second one counts as the field.
bool hasLabel(const LayoutNode& row, const std::vector<ControlState*>& controls) {
  return row.kind == PartKind::Row && controls.size() > 1 && isWords(*controls[0]) && !controls[0]->about.soft &&
         (!isWords(*controls[1]) || controls[1]->about.soft);
}

int gapBetween(const ControlState& before, const ControlState& after) {
  const Measures& m = theme().measures;
  return isWords(before) || isWords(after) ? m.labelGap : m.rowGap;
}

bool beginsWithGroup(const LayoutNode& column) {
  const auto first =
      std::find_if(column.parts.begin(), column.parts.end(), [](auto& part) { return part.isVisible(); });
  return first != column.parts.end() && first->kind == PartKind::Group;
}

bool beginsWith(const LayoutNode& row, bool (*kind)(const ControlState&)) {
  const auto controls = isRow(row) ? shownControls(row) : std::vector<ControlState*>{};
  return !controls.empty() && kind(*controls[0]);
}

const ControlState* onlyWords(const LayoutNode& row) {
  const auto controls = isRow(row) ? shownControls(row) : std::vector<ControlState*>{};
  return controls.size() == 1 && isWords(*controls[0]) ? controls[0] : nullptr;
}

// On the pages of a wizard choices stand closer together, words and pictures farther from what is above them.
int gapAbove(const LayoutNode& before, const LayoutNode& node, bool tight) {
  // The first case that fits wins. The part before is visible, so as a row it has at least one
  // part, and parts[0] exists.
  const Measures& m = theme().measures;
  if (isRow(before) && before.parts[0].control->about.heading) return m.labelGap;
  if (tight && beginsWith(before, isChoice) && beginsWith(node, isChoice)) return m.rowGap / 2;
  if (const ControlState* words = onlyWords(node); tight && words && !onlyWords(before))
    return words->about.bold ? m.groupGap : m.labelGap;
  // A column that begins with a group counts as a block, so the gap above it is that of a group
  // standing alone.
  const auto isPlain = [](const LayoutNode& part) {
    return isRow(part) || (part.kind == PartKind::Column && !beginsWithGroup(part));
  };
  if (!isPlain(before) || !isPlain(node)) return m.groupGap;
  return tight && beginsWith(node, isDrawn) && !beginsWith(before, isDrawn) ? m.labelGap : m.rowGap;
}

// Of the words of a label, broken into lines that are not wider, or as they are for a width of 0.
QRect textBounds(const ControlState& c, int width) {
  // The cast is unchecked, so this is only for kinds whose widget is a QLabel; widthOf() and
  // heightOf() use it for labels and groups. With a buddy the ampersand marks the shortcut key and
  // takes no room, so it must not be measured.
  const auto* label = static_cast<QLabel*>(c.widget.data());
  const int flags = (label->buddy() ? Qt::TextShowMnemonic : 0) | (width > 0 ? Qt::TextWordWrap : 0);
  return QFontMetrics(label->font()).boundingRect(0, 0, width, 10'000, flags, label->text());
}

bool onlyButtons(const LayoutNode& column) {
  bool found = false;
  for (const LayoutNode& part : column.parts) {
    if (!part.isVisible()) continue;
    const auto controls = isRow(part) ? shownControls(part) : std::vector<ControlState*>{};
    if (controls.size() != 1 || controls[0]->about.kind != ControlKind::Button) return false;
    found = true;
  }
  return found;
}

bool growsWide(const LayoutNode& node) {
  if (!node.isVisible()) return false;
  if (node.kind == PartKind::Control) return node.control->about.stretch;
  return std::any_of(node.parts.begin(), node.parts.end(), growsWide);
}

bool growsHigh(const LayoutNode& node) {
  if (!node.isVisible()) return false;
  // To stretch is not enough: an edit of one line that stretches grows sideways only.
  if (node.kind == PartKind::Control) return node.control->about.stretch && isTall(*node.control);
  return std::any_of(node.parts.begin(), node.parts.end(), growsHigh);
}

// Beside what it scrolls, and as high.
bool isScrollBar(const LayoutNode& column) {
  if (column.parts.size() != 1 || !isRow(column.parts[0])) return false;
  const auto controls = shownControls(column.parts[0]);
  return controls.size() == 1 && controls[0]->about.kind == ControlKind::Scroll && controls[0]->about.vertical;
}

int columnGap(const LayoutNode& before, const LayoutNode& after) {
  const Measures& m = theme().measures;
  if (isScrollBar(after)) return m.rowGap;
  return onlyButtons(before) || onlyButtons(after) ? m.labelGap : m.columnGap;
}

// Visible neighbours that stand side by side, from this part on.
std::vector<LayoutNode*> runOfColumns(std::vector<LayoutNode>& parts, std::size_t& next) {
  // Moves next past the whole run, hidden columns included. Callers rely on this instead of
  // advancing themselves, and must start at a column, or their loop would stand still. The result
  // is empty when the whole run is hidden.
  std::vector<LayoutNode*> columns;
  for (; next < parts.size() && parts[next].kind == PartKind::Column; ++next)
    if (parts[next].isVisible()) columns.push_back(&parts[next]);
  return columns;
}

}  // namespace

bool LayoutNode::isVisible() const {
  if (kind == PartKind::Control) {
    // A control without a widget is never visible, so the methods that measure and place rows can
    // use the widget without asking.
    if (!control->widget || !control->shown) return false;
    // Words that are still to come have room only where the description keeps it.
    return !isWords(*control) || !control->text.empty() || control->about.lines > 0 || control->about.width > 0;
  }
  // A heading is enough to keep a group. With its heading hidden, a group still shows when one of
  // its parts does.
  if (kind == PartKind::Group && control->shown && !control->text.empty()) return true;
  return std::any_of(parts.begin(), parts.end(), [](const LayoutNode& part) { return part.isVisible(); });
}

int DialogLayout::widthOf(const ControlState& c) const {
  const Measures& m = theme().measures;
  const QFontMetrics font(c.widget->font());
  const int wished = c.about.width * font.averageCharWidth();
  // For 10 characters of 7 pixels on average this gives 90. Labels go on: for them the wish is
  // only a least width, and a longer text gets what it needs.
  if (wished > 0 && !isWords(c)) return wished + 20;
  switch (c.about.kind) {
    case ControlKind::Edit:
      if (c.about.bare) return 0;  // only takes the focus
      return c.about.number ? m.numberField : m.textField;
    case ControlKind::Combo:
      return m.listField;
    case ControlKind::List:
    case ControlKind::Area:
    case ControlKind::Progress:
      return m.textField;
    case ControlKind::Button:
      // A sign needs no more than a square.
      return c.widget->property("sign").toBool() ? m.row + m.rowGap
                                                 : std::max(m.pushButton, c.widget->sizeHint().width());
    case ControlKind::Label:
    case ControlKind::Group:
      return std::max(wished, textBounds(c, 0).width() + 2);
    default:
      return c.widget->sizeHint().width();
  }
}

int DialogLayout::heightOf(const ControlState& c, int width) const {
  const Measures& m = theme().measures;
  const QFontMetrics font(c.widget->font());
  switch (c.about.kind) {
    case ControlKind::Label:
    case ControlKind::Group:
      // The number of lines is a minimum, so a label whose text comes later keeps its room. Only
      // this case needs the width, because words are broken to fit it.
      return std::max(textBounds(c, width).height(), std::max(1, c.about.lines) * font.lineSpacing());
    case ControlKind::Edit:
      return c.about.lines > 1 ? c.about.lines * font.lineSpacing() + 18 : m.row;
    case ControlKind::List:
      return std::max(2, c.about.lines) * (font.lineSpacing() + m.rowGap) + 4;
    case ControlKind::Area:
      return std::max(1, c.about.lines) * font.lineSpacing() + 2;
    case ControlKind::Check:
    case ControlKind::Radio:
      // Follows the row height of the theme: where a row is twice as high as by default, a choice
      // is 44 high. The multiplication comes first, or whole numbers would lose the fraction.
      return choiceHeight * m.row / Measures().row;
    case ControlKind::Scroll:
      return c.about.vertical ? std::max(3, c.about.lines) * font.lineSpacing() : c.widget->sizeHint().height();
    case ControlKind::Progress:
      return m.progress;
    case ControlKind::Picture:
      return c.widget->sizeHint().height();
    default:
      return m.row;
  }
}

int DialogLayout::buttonsWidth(const LayoutNode& buttons) const {
  int width = 0;
  for (const LayoutNode& row : buttons.parts)
    for (const ControlState* c : shownControls(row)) width += widthOf(*c) + theme().measures.rowGap;
  return width;
}

int DialogLayout::rowWidth(const LayoutNode& row, const Frame& frame) {
  const auto controls = shownControls(row);
  const Measures& m = theme().measures;
  int width = 0;
  std::size_t first = 0;
  // The shared label width comes from learn(), which must have run. A labelled row skips its own
  // label, which that width covers already; in a FieldRow all controls count.
  if (hasLabel(row, controls) || row.kind == PartKind::FieldRow) {
    width = shared_[frame.label].label + m.labelGap;
    if (row.kind == PartKind::Row) first = 1;
  }
  for (std::size_t i = first; i < controls.size(); ++i)
    width += widthOf(*controls[i]) + (i > first ? gapBetween(*controls[i - 1], *controls[i]) : 0);
  // Words by themselves are broken into lines.
  const int longestLine = m.dialogWidthLeast * 6 / 5;
  // With a dialogWidthLeast of 400, a long sentence asks for no more than 480.
  return controls.size() == 1 && isWords(*controls[0]) ? std::min(width, longestLine) : width;
}

// Gathers what the columns share, before anything is measured.
void DialogLayout::learn(LayoutNode& node, const Frame& frame) {
  // Groups and panels pass on the frame they stand in, so their labels and fields share widths
  // with the rows outside. Rows without a label add nothing.
  for (std::size_t i = 0; i < node.parts.size();) {
    LayoutNode& part = node.parts[i];
    if (part.kind == PartKind::Column) {
      const auto columns = runOfColumns(node.parts, i);
      for (std::size_t c = 0; c < columns.size(); ++c) learn(*columns[c], columnFrame(columns, c, frame));
      continue;
    }
    ++i;
    if (!part.isVisible() || part.kind == PartKind::Buttons) continue;
    if (!isRow(part)) {
      learn(part, frame);
      continue;
    }
    const auto controls = shownControls(part);
    if (!hasLabel(part, controls)) continue;
    Shared& labels = shared_[frame.label];
    labels.label = std::max(labels.label, widthOf(*controls[0]));
    // All that follows the label counts as one field: an edit of 80, a gap of 6 and a unit of 20
    // make 106.
    int width = 0;
    for (std::size_t c = 1; c < controls.size(); ++c)
      width += widthOf(*controls[c]) + (c > 1 ? gapBetween(*controls[c - 1], *controls[c]) : 0);
    Shared& fields = shared_[frame.field];
    fields.field = std::max(fields.field, width);
  }
}

// The first column of a run begins where the rows above and below it do, so its labels line up with theirs.
DialogLayout::Frame DialogLayout::columnFrame(const Columns& columns, std::size_t index, const Frame& outer) {
  // The key is the outer one plus the number of columns, whether one of them holds only buttons,
  // and the position: the second of two columns outside any other column, without buttons, has 2,
  // 0, 1. Runs of the same make under the same frame thus share their widths, even across groups.
  // Hidden columns do not count, so showing or hiding one changes the keys; size() therefore
  // begins with an empty shared_.
  const bool withButtons = std::any_of(columns.begin(), columns.end(), [](auto* c) { return onlyButtons(*c); });
  Key key = outer.field;
  key.insert(key.end(), {int(columns.size()), withButtons, int(index)});
  return {index == 0 ? outer.label : key, key, onlyButtons(*columns[index])};
}

// Columns with the same key can still grow during the walk, so an early run may be counted too
// small. Say, leaving gaps aside, that a run of 100 and 200 is followed by one of 150 and 50: the
// first walk finds 300, the second 350, since the first column is then 150 wide in both.
int DialogLayout::naturalWidth(LayoutNode& node, const Frame& frame) {
  const Measures& m = theme().measures;
  int width = 0;
  for (std::size_t i = 0; i < node.parts.size();) {
    LayoutNode& part = node.parts[i];
    if (part.kind == PartKind::Column) {
      const auto columns = runOfColumns(node.parts, i);
      int run = 0;
      for (std::size_t c = 0; c < columns.size(); ++c) {
        const Frame inner = columnFrame(columns, c, frame);
        // The reference is held while the call for the inner parts may add new keys, so shared_
        // has to be a container whose entries stay in place.
        Shared& shared = shared_[inner.field];
        shared.width = std::max(shared.width, naturalWidth(*columns[c], inner));
        run += shared.width + (c > 0 ? columnGap(*columns[c - 1], *columns[c]) : 0);
      }
      width = std::max(width, run);
      continue;
    }
    ++i;
    if (!part.isVisible()) continue;
    if (isRow(part))
      width = std::max(width, rowWidth(part, frame));
    else if (part.kind == PartKind::Buttons)
      width = std::max(width, buttonsWidth(part) + m.groupGap);
    else
      width = std::max(width, naturalWidth(part, frame) + (part.kind == PartKind::Panel ? 2 * panelMargin : 0));
    if (part.kind == PartKind::Group && part.control->shown) width = std::max(width, widthOf(*part.control));
  }
  return width;
}

// The limit least must not exceed most, as std::clamp requires. The height comes last, for the
// settled width, because words are broken into lines to fit it.
QSize DialogLayout::size(int least, int most) {
  shared_.clear();
  learn(root_, {});
  // The second time every column knows the widest of its kind.
  naturalWidth(root_, {});
  const int width = std::clamp(naturalWidth(root_, {}), least, most);
  return {width, placeParts(root_, {}, {0, 0, width, 0}, 0, {}, false)};
}

void DialogLayout::place(const QRect& area) {
  // Asking for exactly this width also fills shared_ anew for what is visible now. Of 500
  // available and 420 needed, 80 are handed out. With too little height nothing shrinks, and the
  // last parts run over the edge.
  const int needed = size(area.width(), area.width()).height();
  placeParts(root_, {}, area, std::max(0, area.height() - needed), {}, true);
}

// Returns the height used, with gaps and the extra that was handed out. Only left, top and width
// of the area have an effect, so measuring can pass a height of 0.
int DialogLayout::placeParts(LayoutNode& node, const Frame& frame, QRect area, int extra,
                             const std::vector<int>& leastRows, bool place) {
  const Measures& m = theme().measures;
  const LayoutNode* before = nullptr;
  int y = area.top();
  std::size_t row = 0;
  const bool anyGrows = growsHigh(node);
  auto growingRows = std::ranges::count_if(node.parts, [](auto& part) { return isRow(part) && growsHigh(part); });
  for (std::size_t i = 0; i < node.parts.size();) {
    LayoutNode& part = node.parts[i];
    if (!part.isVisible()) {
      ++i;
      continue;
    }
    if (before) y += gapAbove(*before, part, tight_ || node.kind == PartKind::Panel);
    before = &part;
    // What is left goes to the first part that can use it, or stands above the panel or buttons at the end.
    int given = 0;
    if (anyGrows ? growsHigh(part) : part.kind == PartKind::Panel || part.kind == PartKind::Buttons) {
      // Growing rows share what is left: of 31 for two rows the first gets 15 and the second 16,
      // so no pixel is lost. A growing part of another kind takes all of it.
      given = isRow(part) ? extra / growingRows-- : extra;
      extra -= given;
    }
    const QRect rest(area.left(), y, area.width(), area.bottom() + 1 - y);
    if (part.kind == PartKind::Column) {
      y += placeColumns(runOfColumns(node.parts, i), frame, rest, given, place);
      continue;
    }
    ++i;
    if (isRow(part)) {
      // The index counts visible rows just as rowHeights() does; if the two differed, a least
      // height would land on the wrong row.
      y += placeRow(part, frame, rest, row < leastRows.size() ? leastRows[row] : 0, given, place);
      ++row;
      continue;
    }
    row = leastRows.size();  // below a group nothing lines up with the column beside
    // When nothing grows, only a panel or the buttons are given something, and adding it here
    // leaves that height free above them.
    if (!anyGrows) y += given;
    if (part.kind == PartKind::Buttons) {
      y += placeButtons(part, {area.left(), y, area.width(), m.row}, place);
    } else if (part.kind == PartKind::Panel) {
      // At the sides 14 stay free, above and below 12: contents 60 high make a panel of 60 + 28 -
      // 4 = 84.
      const QRect inside(area.left() + panelMargin, y + panelMargin - 2, area.width() - 2 * panelMargin, 0);
      const int height = placeParts(part, frame, inside, 0, {}, place) + 2 * panelMargin - 4;
      if (place) part.control->widget->setGeometry(area.left(), y, area.width(), height);
      y += height;
    } else {
      if (part.control->shown && !part.control->text.empty()) {
        const int height = heightOf(*part.control, area.width());
        if (place) part.control->widget->setGeometry(area.left(), y, area.width(), height);
        y += height;
        if (std::any_of(part.parts.begin(), part.parts.end(), [](auto& p) { return p.isVisible(); })) y += m.headingGap;
      }
      y += placeParts(part, frame, {area.left(), y, area.width(), 0}, anyGrows ? given : 0, {}, place);
    }
  }
  return y - area.top();
}

int DialogLayout::placeColumns(const Columns& columns, const Frame& frame, const QRect& area, int extra, bool place) {
  // What is left of the width goes to the column that stretches, else it stays free.
  int free = area.width();
  for (std::size_t c = 0; c < columns.size(); ++c) {
    free -= shared_[columnFrame(columns, c, frame).field].width;
    if (c > 0) free -= columnGap(*columns[c - 1], *columns[c]);
  }
  std::vector<int> widths;
  for (std::size_t c = 0; c < columns.size(); ++c) {
    int width = shared_[columnFrame(columns, c, frame).field].width;
    const bool last = c + 1 == columns.size();
    // The first column that stretches takes all that is free, even a negative amount; if none
    // does, the last column gives way when room is short. With 400 for columns of 150 and 180 and
    // a gap of 20, 50 are free, and a stretching first column becomes 200 wide.
    if (growsWide(*columns[c]) || (free < 0 && last)) width += std::exchange(free, 0);
    widths.push_back(width);
  }
  // Rows beside each other are equally high.
  std::vector<int> least;
  if (columns.size() > 1 && !onlyButtons(*columns.back())) {
    std::vector<std::vector<int>> heights;
    for (std::size_t c = 0; c < columns.size(); ++c)
      heights.push_back(rowHeights(*columns[c], columnFrame(columns, c, frame), widths[c]));
    for (std::size_t row = 0;; ++row) {
      int highest = 0;
      int found = 0;
      for (const auto& column : heights)
        if (row < column.size()) highest = std::max(highest, column[row]), ++found;
      // Ends at the first row that has no neighbour or is higher than a plain one, so a list does
      // not spread the rows beside it. Above that point a check box of 22 beside an edit of 28
      // gets 28 as well.
      if (found < 2 || highest > theme().measures.row) break;
      least.push_back(highest);
    }
  }
  int x = area.left();
  int height = 0;
  std::vector<int> ends;
  // The first round only measures, because what a column has left depends on the highest one. With
  // columns of 120 and 90 and an extra of 30 the height becomes 150, and the second round has 30
  // and 60 to give.
  for (const bool reallyPlace : {false, true}) {
    if (reallyPlace && !place) break;
    x = area.left();
    for (std::size_t c = 0; c < columns.size(); ++c) {
      if (c > 0) x += columnGap(*columns[c - 1], *columns[c]);
      const Frame inner = columnFrame(columns, c, frame);
      const int more = reallyPlace ? height - ends[c] : 0;
      const QRect room(x, area.top(), widths[c], 0);
      // A scroll bar is placed as a single row and gets all that is missing, so it ends level with
      // what it scrolls. Other columns use it only when something in them grows.
      const int used = isScrollBar(*columns[c]) ? placeRow(columns[c]->parts[0], inner, room, 0, more, reallyPlace)
                                                : placeParts(*columns[c], inner, room,
                                                             growsHigh(*columns[c]) ? more : 0, least, reallyPlace);
      if (!reallyPlace) ends.push_back(used), height = std::max(height, used);
      x += widths[c];
    }
    if (!reallyPlace) height += extra;
  }
  return height;
}

std::vector<int> DialogLayout::rowHeights(LayoutNode& column, const Frame& frame, int width) {
  // Each row is measured without a least height or extra. The list stops at the first part that is
  // no row, since only the rows at the top of columns are matched.
  std::vector<int> heights;
  for (LayoutNode& part : column.parts) {
    if (!part.isVisible()) continue;
    if (!isRow(part)) break;
    heights.push_back(placeRow(part, frame, {0, 0, width, 0}, 0, 0, false));
  }
  return heights;
}

// Sets natural places from left to right, then hands out the width that is left, then finds the
// heights; widths come first because broken words need them. When only measuring, it returns
// before it moves a widget.
int DialogLayout::placeRow(LayoutNode& row, const Frame& frame, const QRect& area, int least, int extra, bool place) {
  const auto controls = shownControls(row);
  const Measures& m = theme().measures;
  const bool labelled = hasLabel(row, controls);
  const int fieldLeft = area.left() + shared_[frame.label].label + m.labelGap;

  // Widths first: what a control leaves free goes to the fields that share their edges, or to those that stretch.
  std::vector<int> lefts, widths;
  int x = row.kind == PartKind::FieldRow ? fieldLeft : area.left();
  for (std::size_t i = 0; i < controls.size(); ++i) {
    if (labelled && i == 1)
      x = fieldLeft;
    else if (i > 0)
      x += gapBetween(*controls[i - 1], *controls[i]);
    lefts.push_back(x);
    widths.push_back(widthOf(*controls[i]));
    x += widths.back();
  }
  const int right = area.left() + area.width();
  const int fieldsEnd = std::min(right, fieldLeft + shared_[frame.field].field);
  const int stretching = int(std::ranges::count_if(controls, [](const auto* c) { return c->about.stretch; }));
  for (std::size_t i = 0; i < controls.size(); ++i) {
    const ControlState& c = *controls[i];
    int free = 0;
    // Each stretching control gets the same share, because x stays at the natural end of the row:
    // of 31 for two, both get 15. In a row that is too long the share is negative, and they
    // shrink.
    if (c.about.stretch)
      free = (right - x) / stretching;
    else if (stretching > 1)
      continue;
    else if (controls.size() == 1 && (isTall(c) || isWords(c) || c.about.kind == ControlKind::Progress))
      free = right - x;
    else if (labelled && i > 0 && sharesWidth(c))
      free = fieldsEnd - x;
    else if (i + 1 == controls.size() && x > right && isWords(c))
      free = right - x;  // broken into lines
    else
      continue;
    // What stands behind moves by the same amount. Take a field of 100 with a unit behind it,
    // ending 40 short of fieldsEnd: the field becomes 140, and the unit moves to end at that edge.
    // Unless several controls stretch, the first that qualifies takes everything.
    widths[i] += free;
    for (std::size_t later = i + 1; later < controls.size(); ++later) lefts[later] += free;
    if (stretching <= 1) break;
  }
  // Buttons below each other are equally wide.
  if (frame.buttons) widths[0] = area.width();

  std::vector<int> heights;
  int height = least;
  bool tall = false;
  for (std::size_t i = 0; i < controls.size(); ++i) {
    heights.push_back(heightOf(*controls[i], widths[i]));
    tall = tall || isTall(*controls[i]);
    height = std::max(height, heights[i]);
  }
  height += extra;
  if (!place) return height;
  for (std::size_t i = 0; i < controls.size(); ++i) {
    QWidget* widget = controls[i]->widget;
    const bool fills =
        isTall(*controls[i]) || (controls[i]->about.kind == ControlKind::Scroll && controls[i]->about.vertical);
    const int ring = isChoice(*controls[i]) ? ringRoom : 0;
    // Without extra, a tall control that does not stretch keeps its own height, even when a
    // neighbour makes the row higher. A vertical scroll bar follows the row in any case.
    const int high =
        fills && (extra > 0 || controls[i]->about.stretch || controls[i]->about.kind == ControlKind::Scroll)
            ? height
            : heights[i];
    // Beside a tall control the others stand on its first line.
    const int line = tall ? std::max(m.row, heights[i]) : height;
    // In a row of 28 a label of 16 stands 6 below the top. Beside a list of 120 it is the same 6,
    // because line is then the height of a plain row.
    const int top = fills ? area.top() : area.top() + (line - high) / 2;
    // In an area that is too narrow a width can come out negative, hence the limit of 0.
    widget->setGeometry(lefts[i] - ring, top, std::max(0, widths[i]), high);
  }
  return height;
}

int DialogLayout::placeButtons(LayoutNode& row, const QRect& area, bool place) {
  const Measures& m = theme().measures;
  if (!place) return m.row;
  std::vector<QPushButton*> end;
  int x = area.left();
  for (const LayoutNode& line : row.parts)
    for (const ControlState* c : shownControls(line)) {
      // What is marked atStart, or is no QPushButton, goes to the left at once. The others are
      // collected first, because the style of the desktop may change their order.
      auto* button = qobject_cast<QPushButton*>(c->widget.data());
      if (!c->about.atStart && button) {
        end.push_back(button);
        continue;
      }
      c->widget->setGeometry(x, area.top(), widthOf(*c), m.row);
      x += widthOf(*c) + m.rowGap;
      // Puts the first collected button behind this control in the tab order, even if the
      // description names the button earlier.
      if (!end.empty()) QWidget::setTabOrder(c->widget, end.front());
    }
  placeButtonRow(end, area);
  return m.row;
}

void placeButtonRow(std::vector<QPushButton*> buttons, const QRect& area) {
  if (buttons.empty()) return;
  const Measures& m = theme().measures;
  // The desktop says which way the row is read: the default button stands first or last.
  const int order = buttons[0]->style()->styleHint(QStyle::SH_DialogButtonLayout, nullptr, buttons[0]);
  // These two layouts have the default button at the right end. The partition is stable, so the
  // others keep their order: OK, Cancel, Help with OK as the default becomes Cancel, Help, OK.
  if (order == QDialogButtonBox::GnomeLayout || order == QDialogButtonBox::MacLayout)
    std::stable_partition(buttons.begin(), buttons.end(), [](const QPushButton* button) {
      const QVariant first = button->property(StandsAsDefault);  // the places stay when Enter means another button
      return !(first.isValid() ? first.toBool() : button->isDefault());
    });
  int x = area.left() + area.width();
  // Goes from the right edge to the left, so the last button ends flush with the area, and a row
  // that is too long runs out on the left.
  for (auto button = buttons.rbegin(); button != buttons.rend(); ++button) {
    const int width = std::max(m.pushButton, (*button)->sizeHint().width());
    x -= width;
    (*button)->setGeometry(x, area.top(), width, m.row);
    x -= m.rowGap;
  }
  // The Tab key follows the eye.
  for (std::size_t i = 1; i < buttons.size(); ++i) QWidget::setTabOrder(buttons[i - 1], buttons[i]);
}

}  // namespace fv
