/*
 * Turns Qt's requests for drawing into calls of the shared faces. Each style option becomes a
 * FaceState, colors of the theme and a rectangle; faces for fields, buttons and track tabs give
 * back the color for what is written on them, and write puts the text there. Parts of a control
 * take their rectangles from subElementRect and subControlRect, so that what is seen agrees with
 * what is measured and clicked. A case that returns without drawing keeps the base style from
 * adding something of its own, while unknown elements go on to QProxyStyle.
 */
#include <QAbstractScrollArea>
#include <QComboBox>
#include <QMenu>
#include <QPainter>
#include <QPainterPath>
#include <QPushButton>
#include <QStyleOption>
#include <QTabBar>

#include "platform/desktop/look/qt_style.h"
#include "platform/desktop/look/qt_theme.h"

namespace fv {
namespace {

using namespace faces;

// No widget and a property that was never set both count as false, so options painted without a
// widget get the dialog look.
bool flag(const QWidget* widget, const char* property) { return widget && widget->property(property).toBool(); }
FieldPlace placeOf(const QWidget* widget) { return flag(widget, BarProperty) ? FieldPlace::Bar : FieldPlace::Dialog; }

// Uses the font that the painter has, so callers set it first, and leaves its own pen behind.
// Hiding the mnemonic still removes the "&" from the text; only the underline waits for the Alt
// key.
void write(QPainter& painter, const QRect& rect, int align, const QString& text, Color color, const QStyle& style,
           const QStyleOption& option, const QWidget* widget) {
  const int mnemonics =
      style.styleHint(QStyle::SH_UnderlineShortcut, &option, widget) ? Qt::TextShowMnemonic : Qt::TextHideMnemonic;
  painter.setPen(toQt(color));
  painter.drawText(rect, align | mnemonics | Qt::TextSingleLine, text);
}

// The ground of line edits, lists, combo boxes and spin boxes, with the icon of a bar field on
// top. The icon stands 4 from the left, which is what fieldPadding counts on when it places the
// text.
void fieldFace(QPainter& painter, const QStyleOption& option, const QWidget* widget) {
  const Color color = field(painter, option.rect, stateOf(option), placeOf(widget), flag(widget, WrongProperty));
  const QString name = widget ? widget->property(IconProperty).toString() : QString();
  if (name.isEmpty()) return;
  const int side = theme().measures.icon;
  // A disabled icon takes the color that the field gives its text, so both fade together.
  const Color soft = option.state & QStyle::State_Enabled ? theme()[Role::TextSoft] : color;
  icon(painter, QRectF(option.rect.x() + 4, option.rect.y() + (option.rect.height() - side) / 2, side, side),
       fromQt(name), soft);
}

// Draws an entry in three columns: the check mark in the first 32, the text with its shortcut
// between, and the arrow of a submenu in the last 24. sizeFromContents reserves the same columns.
void paintMenuItem(QPainter& painter, const QStyleOptionMenuItem& item, const QStyle& style, const QWidget* widget) {
  const QRect& r = item.rect;
  const Theme& now = theme();
  if (item.menuItemType == QStyleOptionMenuItem::Separator) {
    // The entry is 9 high, so a line of 1 through the middle has 4 free above and below.
    line(painter, QRect(r.x() + 8, r.center().y(), r.width() - 16, 1), qtColor(Role::Line));
    return;
  }
  const bool enabled = item.state & QStyle::State_Enabled;
  // The keyboard can select a disabled entry too; it gets no highlight, so that it does not look
  // as if it could be used.
  const bool chosen = (item.state & QStyle::State_Selected) && enabled;
  if (chosen) box(painter, r.adjusted(4, 0, -4, 0), now.measures.fieldRadius, qtColor(Role::Hover));
  const Color color = now[enabled ? Role::Text : Role::TextOff];
  if (item.checked) {
    // Round ends and joins reach 0.9 beyond the points. The mark ends near 12 + 11 + 0.9 = 24 from
    // the left, well before the text at 32.
    QPen pen(qtColor(enabled ? Role::Accent : Role::TextOff), 1.8, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin);
    // Smooth edges and the pen are for the mark only; restore takes them back before the text is
    // written.
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(pen);
    const QPointF at(r.x() + 12, r.center().y() - 7);
    painter.drawPolyline(QPolygonF{at + QPointF(3.2, 8.4), at + QPointF(5.9, 11), at + QPointF(11, 5.3)});
    painter.restore();
  }
  const QRect inside = r.adjusted(32, 0, -24, 0);
  painter.save();
  painter.setFont(item.font);
  // The icon with this name is painted in place of the text, across the room that the text would
  // have. Other entries show the part before the tab.
  if (item.icon.name() == MenuFaceIcon)
    item.icon.paint(&painter, inside, Qt::AlignLeft, enabled ? QIcon::Normal : QIcon::Disabled);
  else
    write(painter, inside, Qt::AlignLeft | Qt::AlignVCenter, item.text.section('\t', 0, 0), color, style, item, widget);
  // Without a tab this part is empty and nothing is drawn.
  write(painter, inside, Qt::AlignRight | Qt::AlignVCenter, item.text.section('\t', 1),
        now[enabled ? Role::TextSoft : Role::TextOff], style, item, widget);
  painter.restore();
  // Lies in the 24 that the text leaves free at the right, so it cannot touch a shortcut.
  if (item.menuItemType == QStyleOptionMenuItem::SubMenu)
    arrow(painter, QPointF(r.right() - 13, r.center().y() + 0.5), Arrow::Right,
          qtColor(enabled ? Role::TextSoft : Role::TextOff), 3.5);
}

// Two looks: tabs in a track are raised faces, the others are plain names with a line below the
// current one. The text is written the same way for both.
void paintTab(QPainter& painter, const QStyleOptionTab& tab, const QStyle& style, const QWidget* widget) {
  const bool current = tab.state & QStyle::State_Selected;
  FaceState state = stateOf(tab);
  // Qt marks the current tab as selected and not as on, which is what the faces look at.
  state.on = current;
  Color color;
  if (flag(widget, TrackProperty)) {
    // Only the outer tabs keep 2 away from the ends of the track. Of three tabs of 80 the first
    // and last are painted 78 wide and the middle one 80; a single tab loses 2 on both sides.
    const bool first = tab.position == QStyleOptionTab::Beginning || tab.position == QStyleOptionTab::OnlyOneTab;
    const bool last = tab.position == QStyleOptionTab::End || tab.position == QStyleOptionTab::OnlyOneTab;
    color = trackTab(painter, tab.rect.adjusted(first ? 2 : 0, 2, last ? -2 : 0, -2), state);
  } else {
    // Disabled goes before current and hover, so a disabled tab stays pale below the mouse as
    // well.
    color = theme()[!state.enabled ? Role::TextOff : current || state.hover ? Role::Text : Role::TextSoft];
    if (current) line(painter, QRect(tab.rect.x(), tab.rect.bottom() - 1, tab.rect.width(), 2), qtColor(Role::Accent));
    // 4 off at the bottom: 2 for the line below the name and 2 free between it and the ring.
    if (current && state.focus)
      focusRing(painter, QRectF(tab.rect).adjusted(2, 2, -2, -4), theme().measures.fieldRadius);
  }
  painter.save();
  // The current name is set in the heading font. sizeFromContents measures each tab with that
  // font, so choosing another one does not move the row.
  painter.setFont(qtFont(current ? TypeUse::Heading : TypeUse::Base));
  write(painter, tab.rect, Qt::AlignCenter, tab.text, color, style, tab, widget);
  painter.restore();
}

}  // namespace

// Single parts without a text. Some of them are also drawn from drawControl, with a copy of the
// option that holds only the rectangle of the part.
void ControlStyle::drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                                 const QWidget* widget) const {
  const Theme& now = theme();
  const QRect& r = option->rect;
  switch (element) {
    case PE_PanelLineEdit:
      // The edit inside a combo box or spin box has a line width of 0. Its field is already
      // painted by the outer control, and a second one would lie within the first.
      if (const auto* frame = qstyleoption_cast<const QStyleOptionFrame*>(option); frame && frame->lineWidth > 0)
        fieldFace(*painter, *option, widget);
      return;
    // Focus and default are shown by the faces themselves, from the state they are given, so no
    // extra frame is drawn around them.
    case PE_FrameLineEdit:
    case PE_FrameFocusRect:
    case PE_FrameDefaultButton:
    case PE_FrameTabWidget:
    case PE_FrameStatusBarItem:
    case PE_PanelMenuBar:
    case PE_PanelItemViewRow:
      return;
    case PE_PanelButtonTool:
      barButton(*painter, r, stateOf(*option));
      return;
    case PE_PanelButtonCommand:
      pushButton(*painter, r, stateOf(*option), false);
      return;
    case PE_IndicatorCheckBox:
    case PE_IndicatorItemViewItemCheck: {
      // The third state is tested first and gives 2, whatever the on flag says.
      const int checked = option->state & State_NoChange ? 2 : option->state & State_On ? 1 : 0;
      FaceState state = stateOf(*option);
      // In a list the focus belongs to the entry and not to its box, so the box gets no ring.
      if (element == PE_IndicatorItemViewItemCheck) state.focus = false;
      checkBox(*painter, r, checked, state);
      return;
    }
    case PE_IndicatorRadioButton:
      radioButton(*painter, r, stateOf(*option));
      return;
    case PE_IndicatorArrowUp:
      arrow(*painter, QRectF(r).center(), Arrow::Up, qtColor(Role::TextSoft));
      return;
    case PE_IndicatorArrowDown:
      arrow(*painter, QRectF(r).center(), Arrow::Down, qtColor(Role::TextSoft));
      return;
    case PE_IndicatorArrowLeft:
      arrow(*painter, QRectF(r).center(), Arrow::Left, qtColor(Role::TextSoft));
      return;
    case PE_IndicatorArrowRight:
      arrow(*painter, QRectF(r).center(), Arrow::Right, qtColor(Role::TextSoft));
      return;
    case PE_IndicatorHeaderArrow:
      if (const auto* header = qstyleoption_cast<const QStyleOptionHeader*>(option))
        arrow(*painter, QRectF(r).center(),
              header->sortIndicator == QStyleOptionHeader::SortUp ? Arrow::Up : Arrow::Down, qtColor(Role::TextSoft),
              3);
      return;
    case PE_IndicatorBranch:
      // Only entries with children get an arrow, and no lines join the branches.
      if (option->state & State_Children)
        arrow(*painter, QRectF(r).center(), option->state & State_Open ? Arrow::Down : Arrow::Right,
              qtColor(Role::TextSoft), 3);
      return;
    case PE_PanelItemViewItem: {
      const auto* item = qstyleoption_cast<const QStyleOptionViewItem*>(option);
      const bool chosen = option->state & State_Selected;
      const bool hover = (option->state & State_MouseOver) && (option->state & State_Enabled);
      // A color that the model gives the entry goes below the highlight; painted later it would
      // cover the choice.
      if (item && item->backgroundBrush.style() != Qt::NoBrush) painter->fillRect(r, item->backgroundBrush);
      // 1 off above and below: rows of 24 show boxes of 22, with 2 free between two chosen
      // neighbours.
      const QRectF row = QRectF(r).adjusted(2, 1, -2, -1);
      // Chosen goes before hover, and both together give the stronger tint. A disabled entry can
      // still look chosen but does not answer the mouse.
      if (chosen || hover)
        box(*painter, row, now.measures.fieldRadius,
            qtColor(chosen ? (hover ? Role::TintStrong : Role::Tint) : Role::Hover));
      return;
    }
    // The edge is drawn together with the ground in PE_PanelMenu; a frame here would lie over the
    // round corners.
    case PE_FrameMenu:
      return;
    // The corners outside the curve stay unpainted. The translucent ground or the mask from
    // styleHint has to hide them.
    case PE_PanelMenu:
      box(*painter, r, now.measures.panelRadius, qtColor(Role::Panel), qtColor(Role::EdgeSoft));
      return;
    case PE_PanelTipLabel:
      box(*painter, r, now.measures.buttonRadius, qtColor(Role::Tip));
      return;
    // Frames of widgets come through CE_ShapedFrame, where their shape is known.
    case PE_Frame:
    case PE_FrameGroupBox:
    case PE_FrameWindow:
      return;
    case PE_FrameTabBarBase:
      // A track lies behind all its tabs and is painted over the whole rectangle; plain tabs only
      // get a line along the bottom.
      if (flag(widget, TrackProperty))
        tabTrack(*painter, r);
      else
        line(*painter, QRect(r.x(), r.bottom(), r.width(), 1), qtColor(Role::Line));
      return;
    default:
      QProxyStyle::drawPrimitive(element, option, painter, widget);
  }
}

// Whole controls and their labels. A case whose option has the wrong type breaks out of the switch
// and is left to the base style.
void ControlStyle::drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                               const QWidget* widget) const {
  const Theme& now = theme();
  const QRect& r = option->rect;
  switch (element) {
    case CE_PushButton:
      if (const auto* button = qstyleoption_cast<const QStyleOptionButton*>(option)) {
        const bool isDefault = button->features & QStyleOptionButton::DefaultButton;
        FaceState state = stateOf(*option);
        // A push button that is switched on looks held down; it has no look of its own for that.
        state.pressed = state.pressed || state.on;
        const Color color = pushButton(*painter, r, state, isDefault);
        painter->save();
        // Here the weight depends on whether this is the default button. The size was measured
        // with the default's weight, so the text fits either way.
        painter->setFont(buttonFont(widget, painter->font(), isDefault));
        QRect inside = r;
        if (!button->icon.isNull()) {
          const QSize size = button->iconSize;
          // Text and gap count only if there is a text, so a lone icon stands in the middle.
          const int text =
              button->text.isEmpty()
                  ? 0
                  : painter->fontMetrics().size(Qt::TextShowMnemonic, button->text).width() + now.measures.unit;
          // Icon, gap and text are centered as one. In a width of 120, with an icon of 16, a unit
          // of 4 and a text of 40, the icon begins at (120 - 16 - 44) / 2 = 30, the text at 50,
          // and 30 are left after it.
          const QRect place(r.x() + (r.width() - size.width() - text) / 2, r.y() + (r.height() - size.height()) / 2,
                            size.width(), size.height());
          button->icon.paint(painter, place, Qt::AlignCenter, state.enabled ? QIcon::Normal : QIcon::Disabled);
          inside.setLeft(place.right() + 1 + now.measures.unit);
          write(*painter, inside, Qt::AlignLeft | Qt::AlignVCenter, button->text, color, *this, *option, widget);
        } else {
          write(*painter, inside, Qt::AlignCenter, button->text, color, *this, *option, widget);
        }
        painter->restore();
        return;
      }
      break;
    case CE_CheckBox:
    case CE_RadioButton: {
      const bool radio = element == CE_RadioButton;
      const auto* button = qstyleoption_cast<const QStyleOptionButton*>(option);
      if (!button) break;
      // A copy, since the option is const and box and label need different rectangles. State, text
      // and palette go along with it.
      QStyleOptionButton part = *button;
      part.rect = subElementRect(radio ? SE_RadioButtonIndicator : SE_CheckBoxIndicator, option, widget);
      drawPrimitive(radio ? PE_IndicatorRadioButton : PE_IndicatorCheckBox, &part, painter, widget);
      part.rect = subElementRect(radio ? SE_RadioButtonContents : SE_CheckBoxContents, option, widget);
      // Goes through drawControl again and not straight to write, so a label drawn alone and one
      // drawn with its box look the same.
      drawControl(radio ? CE_RadioButtonLabel : CE_CheckBoxLabel, &part, painter, widget);
      return;
    }
    case CE_CheckBoxLabel:
    case CE_RadioButtonLabel:
      if (const auto* button = qstyleoption_cast<const QStyleOptionButton*>(option)) {
        // The color comes from the palette and not from the theme, because setTextLook stores the
        // role of a widget there. The active group serves for inactive windows too; applyLook
        // gives both the same color.
        write(*painter, r, Qt::AlignLeft | Qt::AlignVCenter, button->text,
              fromQt(option->palette.color(option->state & State_Enabled ? QPalette::Active : QPalette::Disabled,
                                           QPalette::WindowText)),
              *this, *option, widget);
        return;
      }
      break;
    case CE_ComboBoxLabel:
      if (const auto* combo = qstyleoption_cast<const QStyleOptionComboBox*>(option)) {
        // The 2 are what a line edit keeps free itself, so the text stands at the same place
        // whether the box can be edited or not.
        QRect inside = subControlRect(CC_ComboBox, combo, SC_ComboBoxEditField, widget).adjusted(2, 0, 0, 0);
        const bool enabled = option->state & State_Enabled;
        if (!combo->currentIcon.isNull()) {
          const QSize size = combo->currentIcon.actualSize(combo->iconSize);
          // Takes the full height of the field, so the icon is centered beside the text; 8 are
          // left free after it.
          combo->currentIcon.paint(painter, QRect(inside.topLeft(), QSize(size.width(), inside.height())),
                                   Qt::AlignCenter, enabled ? QIcon::Normal : QIcon::Disabled);
          inside.setLeft(inside.left() + size.width() + 8);
        }
        // In an editable box the line edit shows the text, and drawing it here would double it.
        if (!combo->editable) {
          painter->setPen(qtColor(enabled ? Role::Text : Role::TextOff));
          // Not through write: an "&" in the text of an entry is an ordinary letter. What is too
          // long ends in dots before the arrow.
          painter->drawText(inside, Qt::AlignLeft | Qt::AlignVCenter | Qt::TextSingleLine,
                            painter->fontMetrics().elidedText(combo->currentText, Qt::ElideRight, inside.width()));
        }
        return;
      }
      break;
    case CE_MenuBarEmptyArea:
      painter->fillRect(r, qtColor(Role::Surface));
      return;
    case CE_MenuBarItem:
      if (const auto* item = qstyleoption_cast<const QStyleOptionMenuItem*>(option)) {
        // PE_PanelMenuBar draws nothing, so each entry fills its own ground first, in the color of
        // the empty area beside it.
        painter->fillRect(r, qtColor(Role::Surface));
        const bool enabled = option->state & State_Enabled;
        const bool open = option->state & State_Sunken;
        // Selected and sunken means that the menu of the entry is open. The box stays 2 away from
        // the top and bottom of the bar.
        if (enabled && (option->state & State_Selected))
          box(*painter, r.adjusted(0, 2, 0, -2), now.measures.fieldRadius, qtColor(open ? Role::Press : Role::Hover));
        write(*painter, r, Qt::AlignCenter, item->text, now[enabled ? Role::Text : Role::TextOff], *this, *option,
              widget);
        return;
      }
      break;
    case CE_MenuItem:
      if (const auto* item = qstyleoption_cast<const QStyleOptionMenuItem*>(option)) {
        paintMenuItem(*painter, *item, *this, widget);
        return;
      }
      break;
    // PE_PanelMenu has already painted the ground below these.
    case CE_MenuEmptyArea:
    case CE_MenuHMargin:
    case CE_MenuVMargin:
    case CE_MenuTearoff:
      return;
    case CE_MenuScroller:
      arrow(*painter, QRectF(r).center(), option->state & State_DownArrow ? Arrow::Down : Arrow::Up,
            qtColor(Role::TextSoft));
      return;
    case CE_TabBarTab:
      if (const auto* tab = qstyleoption_cast<const QStyleOptionTab*>(option)) {
        paintTab(*painter, *tab, *this, widget);
        return;
      }
      break;
    case CE_ProgressBar:
      if (const auto* bar = qstyleoption_cast<const QStyleOptionProgressBar*>(option)) {
        // As double, since the difference of two ints can overflow. From 0 to 200, a progress of
        // 50 gives 0.25. A bar without a range, which Qt uses for work of unknown length, counts
        // as 0.
        const double range = double(bar->maximum) - bar->minimum;
        progress(*painter, r, range > 0 ? (double(bar->progress) - bar->minimum) / range : 0);
        return;
      }
      break;
    case CE_ShapedFrame:
      if (const auto* frame = qstyleoption_cast<const QStyleOptionFrame*>(option)) {
        // Plain lines first, then the list of a combo box, which is a panel. Other frames, as
        // around lists and text areas, look like fields and so show focus and wrong input; NoFrame
        // draws nothing.
        const auto shape = QFrame::Shape(frame->frameShape);
        if (shape == QFrame::HLine)
          line(*painter, QRect(r.x(), r.center().y(), r.width(), 1), qtColor(Role::Line));
        else if (shape == QFrame::VLine)
          line(*painter, QRect(r.center().x(), r.y(), 1, r.height()), qtColor(Role::Line));
        else if (widget && widget->inherits("QComboBoxPrivateContainer"))
          box(*painter, r, now.measures.fieldRadius, qtColor(Role::Panel), qtColor(Role::EdgeSoft));
        else if (shape != QFrame::NoFrame)
          fieldFace(*painter, *option, widget);
        return;
      }
      break;
    case CE_HeaderSection:
    case CE_HeaderEmptyArea:
      painter->fillRect(r, qtColor(Role::Field));
      line(*painter, QRect(r.x(), r.bottom(), r.width(), 1), qtColor(Role::Line));
      return;
    case CE_HeaderLabel:
      if (const auto* header = qstyleoption_cast<const QStyleOptionHeader*>(option)) {
        write(*painter, r.adjusted(4, 0, -4, 0), Qt::AlignLeft | Qt::AlignVCenter, header->text, now[Role::TextSoft],
              *this, *option, widget);
        return;
      }
      break;
    case CE_Splitter:
      line(*painter, r, qtColor(Role::Line));
      return;
    case CE_RubberBand: {
      // The inside is mostly transparent, so what is being selected stays visible below the band;
      // the edge keeps the full color.
      QColor fill = qtColor(Role::Accent);
      fill.setAlphaF(0.16f);
      box(*painter, r, 0, fill, qtColor(Role::Accent));
      return;
    }
    // Scroll bars have no arrows; subControlRect gives these parts an empty rectangle.
    case CE_ScrollBarAddLine:
    case CE_ScrollBarSubLine:
    case CE_SizeGrip:
      return;
    default:
      break;
  }
  QProxyStyle::drawControl(element, option, painter, widget);
}

// Controls made of several parts that answer the mouse one by one. Combo boxes and spin boxes get
// only face and arrows here, as their text is drawn by a label or by the edit inside.
void ControlStyle::drawComplexControl(ComplexControl control, const QStyleOptionComplex* option, QPainter* painter,
                                      const QWidget* widget) const {
  const Theme& now = theme();
  const QRect& r = option->rect;
  const bool enabled = option->state & State_Enabled;
  switch (control) {
    case CC_ComboBox:
      fieldFace(*painter, *option, widget);
      listArrow(*painter, r, enabled);
      return;
    case CC_SpinBox: {
      fieldFace(*painter, *option, widget);
      // The active part is also set when the mouse only rests on an arrow, so it says which arrow
      // is held only together with this flag.
      const bool held = option->state & State_Sunken;
      // 1 is the upper arrow, -1 the lower, 0 neither.
      stepArrows(*painter, r, enabled,
                 !held                                        ? 0
                 : option->activeSubControls & SC_SpinBoxUp   ? 1
                 : option->activeSubControls & SC_SpinBoxDown ? -1
                                                              : 0);
      return;
    }
    case CC_ToolButton:
      if (const auto* button = qstyleoption_cast<const QStyleOptionToolButton*>(option)) {
        // The face is 1 smaller on each side, so buttons that touch still show a gap of 2. An
        // arrow goes before an icon, and an icon before the text.
        const Color color = barButton(*painter, QRectF(r).adjusted(1, 1, -1, -1), stateOf(*option));
        if (button->arrowType != Qt::NoArrow) {
          const Arrow to = button->arrowType == Qt::UpArrow     ? Arrow::Up
                           : button->arrowType == Qt::DownArrow ? Arrow::Down
                           : button->arrowType == Qt::LeftArrow ? Arrow::Left
                                                                : Arrow::Right;
          arrow(*painter, QRectF(r).center(), to, toQt(color));
        } else if (!button->icon.isNull() && button->toolButtonStyle != Qt::ToolButtonTextOnly) {
          // The icon gets state and mode instead of the color, because the icons of themeIcon
          // choose their own from them.
          button->icon.paint(painter, r, Qt::AlignCenter, enabled ? QIcon::Normal : QIcon::Disabled,
                             option->state & State_On ? QIcon::On : QIcon::Off);
        } else {
          write(*painter, r, Qt::AlignCenter, button->text, color, *this, *option, widget);
        }
        return;
      }
      break;
    case CC_ScrollBar:
      if (const auto* bar = qstyleoption_cast<const QStyleOptionSlider*>(option)) {
        // In a list it lies on the field; beside a view it is a part of the window, with a line between.
        const bool flat = bar->orientation == Qt::Horizontal;
        // A scroll area keeps its bars in a container, so the area is the parent of the parent. A
        // bar placed directly in a window does not match.
        const bool inList = widget && widget->parentWidget() &&
                            qobject_cast<const QAbstractScrollArea*>(widget->parentWidget()->parentWidget());
        painter->fillRect(r, qtColor(inList ? Role::Field : Role::Surface));
        if (!inList)
          line(*painter, flat ? QRect(r.x(), r.y(), r.width(), 1) : QRect(r.x(), r.y(), 1, r.height()),
               qtColor(Role::Line));
        // With nothing to scroll the ground is painted but no handle, though subControlRect would
        // give one that fills the bar.
        if (bar->maximum <= bar->minimum) return;
        const QRectF handle = subControlRect(CC_ScrollBar, bar, SC_ScrollBarSlider, widget);
        FaceState state = stateOf(*option);
        // Qt reports hover and press for the whole bar. Only when the handle is the active part
        // does it light up.
        state.hover = state.hover && (option->activeSubControls & SC_ScrollBarSlider);
        state.pressed = state.pressed && (option->activeSubControls & SC_ScrollBarSlider);
        // 4 on the side where the line runs and 3 on the other: in a bar of 14 the handle is 7
        // wide.
        scrollHandle(*painter, flat ? handle.adjusted(3, 4, -3, -3) : handle.adjusted(4, 3, -3, -3), state);
        return;
      }
      break;
    case CC_Slider:
      if (const auto* bar = qstyleoption_cast<const QStyleOptionSlider*>(option);
          bar && bar->orientation == Qt::Horizontal) {
        const double range = double(bar->maximum) - bar->minimum;
        // The share of the way from the low end: 25 in a range of -50 to 50 gives 0.75, or 0.25
        // when the direction is turned. An empty range gives 0 and avoids dividing by it.
        const double at = range > 0 ? (double(bar->sliderPosition) - bar->minimum) / range : 0;
        slider(*painter, subControlRect(CC_Slider, bar, SC_SliderGroove, widget), bar->upsideDown ? 1 - at : at,
               stateOf(*option));
        return;
      } else if (bar) {
        // The same, turned by a quarter: the low end lies at the bottom.
        const QRectF groove = subControlRect(CC_Slider, bar, SC_SliderGroove, widget);
        const double range = double(bar->maximum) - bar->minimum;
        const double at = range > 0 ? (double(bar->sliderPosition) - bar->minimum) / range : 0;
        painter->save();
        // After moving to the lower left corner and turning, x runs upwards and y to the right. So
        // the slider is drawn as a flat one whose width is the height of the groove.
        painter->translate(groove.bottomLeft());
        painter->rotate(-90);
        // Qt sets upsideDown for an upright slider with its low end at the bottom, so here the
        // share is used as it is: 25 of 0 to 100 stands a quarter of the way up. Otherwise it is
        // counted from the top.
        slider(*painter, {0, 0, groove.height(), groove.width()}, bar->upsideDown ? at : 1 - at, stateOf(*option));
        painter->restore();
        return;
      }
      break;
    case CC_GroupBox:
      // Just the heading, in the font with which subControlRect measured its height; with another
      // font the text could reach into the contents.
      if (const auto* group = qstyleoption_cast<const QStyleOptionGroupBox*>(option)) {
        painter->save();
        painter->setFont(qtFont(TypeUse::Heading));
        write(*painter, subControlRect(control, option, SC_GroupBoxLabel, widget), Qt::AlignLeft | Qt::AlignVCenter,
              group->text, now[enabled ? Role::Text : Role::TextOff], *this, *option, widget);
        painter->restore();
        return;
      }
      break;
    default:
      break;
  }
  QProxyStyle::drawComplexControl(control, option, painter, widget);
}

}  // namespace fv
