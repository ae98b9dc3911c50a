/*
 * Measures and places the controls for Qt and keeps them in step with the desktop. The desktop's
 * palette comes in through polish(QPalette&), which makes the theme from it and hands back a
 * palette made from that theme. When the theme changes, followDesktop gives palette, fonts and
 * text looks to the existing widgets again. Single widgets ask for special treatment through
 * dynamic properties, which the setters here store and the measuring reads back. The sizes of
 * sizeFromContents and the rectangles of subElementRect and subControlRect rest on the same
 * margins, so they have to change together.
 */
#include "platform/desktop/look/control_style.h"

#include <QAbstractButton>
#include <QAbstractItemView>
#include <QAbstractScrollArea>
#include <QAbstractSpinBox>
#include <QApplication>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QFontDatabase>
#include <QHeaderView>
#include <QIconEngine>
#include <QKeyEvent>
#include <QLineEdit>
#include <QMenu>
#include <QMenuBar>
#include <QPropertyAnimation>
#include <QPushButton>
#include <QScrollBar>
#include <QSlider>
#include <QStyleHintReturnMask>
#include <QStyleOption>
#include <QTabBar>
#include <QTimer>
#include <QToolTip>
#include <algorithm>

#include "platform/desktop/look/qt_control_style.h"
#include "platform/desktop/look/qt_desktop_look.h"
#include "platform/desktop/look/qt_style.h"
#include "platform/desktop/look/qt_theme.h"
#include "platform/graphics/fonts/interface_text.h"

namespace fv {
namespace {

// Both hold an enum as an int. Whether fvUse is set at all counts too: applyLook and buttonFont
// take it as the sign that a widget has a text look of its own.
constexpr char UseProperty[] = "fvUse";
constexpr char RoleProperty[] = "fvRole";

// Added to the width in sizeFromContents and taken off again in subControlRect, so that the edit
// ends where the arrows begin.
constexpr int ListArrowRoom = 26;
constexpr int StepArrowRoom = 24;
constexpr int RingRoom = 3;  // what a focus ring takes outside of a box or knob
constexpr int TipFade = 80;  // milliseconds
// paintMenuItem insets the text by the same 32 and 24, written there as plain numbers; change them
// together.
constexpr int MenuTextLeft = 32;
constexpr int MenuTextRight = 24;

// The class of tooltips is private to Qt, so it can only be told by its name.
bool isTip(const QWidget& widget) { return widget.inherits("QTipLabel"); }

// The windows with round corners: they need either a translucent ground or a mask.
bool isPopup(const QWidget& widget) {
  return qobject_cast<const QMenu*>(&widget) || isTip(widget) || widget.inherits("QComboBoxPrivateContainer");
}

// Runs when a widget is polished, from setTextLook and again after each change of the theme,
// because a palette holds copies of colors and not roles. Each palette starts empty, so what is
// not set here is still inherited from the application.
void applyLook(QWidget& widget) {
  // In lists what is chosen is tinted; in a text it has the color of marked words.
  if (qobject_cast<QAbstractItemView*>(&widget)) {
    QPalette palette;
    palette.setColor(QPalette::Highlight, qtColor(Role::Tint));
    palette.setColor(QPalette::HighlightedText, qtColor(Role::OnTint));
    widget.setPalette(palette);
  }
  const QVariant use = widget.property(UseProperty);
  if (!use.isValid()) return;
  widget.setFont(qtFont(TypeUse(use.toInt())));
  QPalette palette;
  const QColor color = qtColor(Role(widget.property(RoleProperty).toInt()));
  // The disabled group is left out, so a disabled widget keeps the color that the application's
  // palette has for that.
  for (QPalette::ColorGroup group : {QPalette::Active, QPalette::Inactive})
    for (QPalette::ColorRole role : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText})
      palette.setColor(group, role, color);
  widget.setPalette(palette);
}

// Looks its color up at the time of painting, so an icon made once follows later changes of the
// theme.
class ThemeIcon : public QIconEngine {
 public:
  explicit ThemeIcon(std::string name) : name_(std::move(name)) {}

  QIconEngine* clone() const override { return new ThemeIcon(name_); }
  void paint(QPainter* painter, const QRect& rect, QIcon::Mode mode, QIcon::State state) override {
    // Disabled goes before on: a tool button that is both gets TextOff, not OnTint.
    const Role role = mode == QIcon::Disabled ? Role::TextOff : state == QIcon::On ? Role::OnTint : Role::Text;
    faces::icon(*painter, rect, name_, theme()[role]);
  }

 private:
  std::string name_;
};

// Lives from a wrong input to the next key.
class WrongMark : public QObject {
 public:
  // A child of the field, so it goes away with it and the reference stays valid.
  explicit WrongMark(QWidget& field) : QObject(&field), field_(field) { field.installEventFilter(this); }
  bool eventFilter(QObject*, QEvent* event) override {
    // This also schedules the end of this object. The filter still returns false, so the key
    // reaches the field as usual.
    if (event->type() == QEvent::KeyPress) setWrongInput(field_, false);
    return false;
  }

 private:
  QWidget& field_;
};

// Widgets that look different below the mouse; WA_Hover makes Qt paint them again when it enters
// or leaves. The last test finds the viewport of a list, whose parent is the view. Null gives
// false.
bool needsHover(const QWidget* widget) {
  return qobject_cast<const QAbstractButton*>(widget) || qobject_cast<const QLineEdit*>(widget) ||
         qobject_cast<const QComboBox*>(widget) || qobject_cast<const QAbstractSpinBox*>(widget) ||
         qobject_cast<const QAbstractSlider*>(widget) || qobject_cast<const QTabBar*>(widget) ||
         qobject_cast<const QHeaderView*>(widget) || qobject_cast<const QAbstractScrollArea*>(widget) ||
         qobject_cast<const QAbstractItemView*>(widget ? widget->parentWidget() : nullptr);
}

// Controls come first, so that palette and fonts are already new when the theme watches are told.
void followDesktop() {
  refreshControls();
  tellThemeWatches();
}

void setFonts() {
  QApplication::setFont(qtFont(TypeUse::Base));
  QToolTip::setFont(qtFont(TypeUse::Small));
}

// Measures without the mark of the shortcut: "&Save" is as wide as "Save".
int textWidth(const QFont& font, const QString& text) {
  return QFontMetrics(font).size(Qt::TextShowMnemonic, text).width();
}

}  // namespace

// Setting the style makes Qt polish the application's palette, and that sets the theme. The fonts
// are read from the theme, so they come after it.
void installControlStyle() {
  watchDesktopLook(followDesktop);
  QApplication::setStyle(new ControlStyle);  // the application owns it
  setInterfaceFont(theme().font(TypeUse::Base));
  setFonts();
}

// Without an application only the font of the interface text is set; the rest needs widgets.
void refreshControls() {
  setInterfaceFont(theme().font(TypeUse::Base));
  if (!qApp) return;
  // This leads back into polish(QPalette&). That schedules another round only if setDesktopTheme
  // reports a change, which keeps the two from calling each other without end.
  QApplication::setPalette(QPalette());  // asks the style, which asks the theme
  setFonts();
  for (QWidget* widget : QApplication::allWidgets()) {
    applyLook(*widget);
    widget->update();
  }
}

// Use and role are kept as properties, not just applied, so that refreshControls can repeat them
// with the colors of a new theme.
void setTextLook(QWidget& widget, TypeUse use, Role role) {
  widget.setProperty(UseProperty, int(use));
  widget.setProperty(RoleProperty, int(role));
  applyLook(widget);
}

// Changes fieldPadding and with it the size of the field, but asks for no new layout; call it
// before the widget is laid out.
void setBarControl(QWidget& widget, const QString& icon) {
  widget.setProperty(BarProperty, true);
  widget.setProperty(IconProperty, icon);
}

void setWrongInput(QWidget& widget, bool wrong) {
  // Besides saving a repaint, this keeps a field that is wrong twice in a row from getting a
  // second WrongMark.
  if (widget.property(WrongProperty).toBool() == wrong) return;
  widget.setProperty(WrongProperty, wrong);
  widget.update();
  // The mark is removed with deleteLater because the call can come from its own eventFilter, and
  // because deleting at once would change the list of children during the loop.
  if (wrong)
    new WrongMark(widget);
  else
    for (QObject* child : widget.children())
      if (dynamic_cast<WrongMark*>(child)) child->deleteLater();
}

QIcon themeIcon(std::string name) { return QIcon(new ThemeIcon(std::move(name))); }

void setTrackTabs(QWidget& tabBar) { tabBar.setProperty(TrackProperty, true); }

// From the edge of a field to its text. fieldFace puts the icon 4 from the edge, so 8 plus the
// icon leaves 4 on either side of it: with an icon of 16 the text begins at 24.
int fieldPadding(const QWidget* widget) {
  if (!widget || !widget->property(BarProperty).toBool()) return 9;
  return widget->property(IconProperty).toString().isEmpty() ? 10 : 8 + theme().measures.icon;
}

// The plain flags of Qt. Callers correct what does not suit their control: push buttons count on
// as pressed, scroll bars count hover only over the handle.
FaceState stateOf(const QStyleOption& option) {
  FaceState state;
  state.enabled = option.state & QStyle::State_Enabled;
  state.hover = option.state & QStyle::State_MouseOver;
  state.pressed = option.state & QStyle::State_Sunken;
  state.on = option.state & QStyle::State_On;
  state.focus = option.state & QStyle::State_HasFocus;
  return state;
}

// Replaces only the weight; family and size stay those of the given font. A button with a text
// look keeps its font whole.
QFont buttonFont(const QWidget* widget, const QFont& font, bool isDefault) {
  if (widget && widget->property(UseProperty).isValid()) return font;
  QFont result = font;
  result.setWeight(QFont::Weight(theme().font(isDefault ? TypeUse::DefaultButton : TypeUse::PushButton).weight));
  return result;
}

// The palette comes in as the desktop's and goes out as the theme's, so the theme has to be made
// before the assignment overwrites its source.
void ControlStyle::polish(QPalette& palette) {
  const bool changed = setDesktopTheme(themeOfDesktop(palette, QFontDatabase::systemFont(QFontDatabase::GeneralFont)));
  palette = paletteOf(theme());
  // The toolkit is in the middle of its own change here.
  if (changed && qApp) QTimer::singleShot(0, qApp, followDesktop);
}

void ControlStyle::polish(QWidget* widget) {
  QProxyStyle::polish(widget);
  // Asked only for windows, and before applyLook, so that a window that brings a new look is
  // itself dressed with the new colors.
  if (widget->isWindow() && takeDesktopLook()) followDesktop();
  applyLook(*widget);
  if (needsHover(widget)) widget->setAttribute(Qt::WA_Hover);
  // Where windows do not blend, styleHint cuts the corners with a mask instead.
  if (isPopup(*widget) && windowsBlend()) widget->setAttribute(Qt::WA_TranslucentBackground);
}

// A filter on the application sees the events of its widgets before they do; eventFilter relies on
// this to follow the Alt key wherever the focus is.
void ControlStyle::polish(QApplication* application) {
  QProxyStyle::polish(application);
  application->installEventFilter(this);
}

void ControlStyle::unpolish(QApplication* application) {
  application->removeEventFilter(this);
  QProxyStyle::unpolish(application);
}

// Only watches: each path returns false, so no event is kept from its receiver. Key events go on
// to the end, where a change of the Alt key is compared with altDown_.
bool ControlStyle::eventFilter(QObject* object, QEvent* event) {
  bool alt = altDown_;
  switch (event->type()) {
    case QEvent::FocusIn:
    case QEvent::FocusOut:
      // The frame of a list shows the focus, but only its inside is painted again when that changes.
      if (auto* area = qobject_cast<QAbstractScrollArea*>(object)) area->update();
      return false;
    case QEvent::Show:
      if (auto* tip = qobject_cast<QWidget*>(object); tip && isTip(*tip) && windowsBlend() && !theme().reducedMotion) {
        // The tip is the parent, so the animation cannot outlive it; otherwise it deletes itself
        // at the end.
        auto* fade = new QPropertyAnimation(tip, "windowOpacity", tip);
        fade->setDuration(TipFade);
        fade->setStartValue(0.);
        fade->setEndValue(1.);
        fade->start(QAbstractAnimation::DeleteWhenStopped);
      }
      return false;
    case QEvent::KeyPress:
      // Other keys leave the state as it is: Alt down, F down, F up keeps it true until Alt itself
      // is released.
      alt = alt || static_cast<QKeyEvent*>(event)->key() == Qt::Key_Alt;
      break;
    case QEvent::KeyRelease:
      alt = alt && static_cast<QKeyEvent*>(event)->key() != Qt::Key_Alt;
      break;
    case QEvent::ApplicationStateChange:
      // When the user leaves with Alt held, its release goes to another application; without this
      // the underlines would stay.
      alt = false;
      break;
    default:
      return false;
  }
  // Key repeat and events that pass through several objects come here with the same value and cost
  // no repaint.
  if (alt != altDown_) {
    altDown_ = alt;
    for (QWidget* window : QApplication::topLevelWidgets())
      for (QWidget* widget : window->findChildren<QWidget*>()) widget->update();
  }
  return false;
}

// Numbers that Qt's own layout code asks for. They have to agree with what is painted, as Qt
// places contents by them.
int ControlStyle::pixelMetric(PixelMetric metric, const QStyleOption* option, const QWidget* widget) const {
  const Measures& m = theme().measures;
  // Only the layout of a window gets outer margins. Nested layouts get 0, or the margins would add
  // up with every level.
  const bool window = widget && widget->isWindow();
  switch (metric) {
    case PM_ButtonShiftHorizontal:
    case PM_ButtonShiftVertical:
    case PM_ButtonDefaultIndicator:
    case PM_MenuBarPanelWidth:
    case PM_MenuBarItemSpacing:
    case PM_MenuHMargin:
    case PM_TabBarTabOverlap:
    case PM_TabBarTabShiftHorizontal:
    case PM_TabBarTabShiftVertical:
    case PM_TabBarBaseOverlap:
    case PM_ToolBarFrameWidth:
    case PM_ToolBarItemSpacing:
    case PM_ScrollView_ScrollBarSpacing:
    case PM_SpinBoxFrameWidth:
    case PM_ComboBoxFrameWidth:
      return 0;
    case PM_MenuPanelWidth:
    case PM_SplitterWidth:
      return 1;
    case PM_DefaultFrameWidth:
      return 2;
    case PM_MenuVMargin:
      return 4;
    case PM_FocusFrameHMargin:
      return 7;  // room beside the text of a list entry
    case PM_MenuBarVMargin:
      return 0;
    case PM_MenuBarHMargin:
      return 6;
    case PM_IndicatorWidth:
    case PM_IndicatorHeight:
    case PM_ExclusiveIndicatorWidth:
    case PM_ExclusiveIndicatorHeight:
      return 16;
    case PM_CheckBoxLabelSpacing:
    case PM_RadioButtonLabelSpacing:
      return 8;
    case PM_ScrollBarExtent:
      return m.scrollBar;
    case PM_ScrollBarSliderMin:
      return 24;
    case PM_SliderThickness:
    case PM_SliderControlThickness:
      // The knob of 14 and 3 for the ring on both sides: 20. subControlRect takes the ring off
      // again.
      return 14 + 2 * RingRoom;
    case PM_SliderLength:
      return 14;
    case PM_TabBarTabHSpace:
      return 24;
    case PM_ToolTipLabelFrameWidth:
      return 6;
    case PM_SubMenuOverlap:
      // Below zero there is no overlap but a gap of 2 between a menu and its submenu.
      return -2;
    case PM_LayoutLeftMargin:
    case PM_LayoutRightMargin:
      return window ? m.dialogSide : 0;
    case PM_LayoutTopMargin:
      return window ? m.dialogTop : 0;
    case PM_LayoutBottomMargin:
      return window ? m.dialogBottom : 0;
    case PM_LayoutHorizontalSpacing:
    case PM_LayoutVerticalSpacing:
      return m.rowGap;
    case PM_SmallIconSize:
    case PM_ButtonIconSize:
    case PM_ListViewIconSize:
    case PM_TabBarIconSize:
    case PM_ToolBarIconSize:
      return m.icon;
    default:
      return QProxyStyle::pixelMetric(metric, option, widget);
  }
}

int ControlStyle::styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                            QStyleHintReturn* data) const {
  switch (hint) {
    case SH_EtchDisabledText:
    case SH_DitherDisabledText:
    // 0 opens the list of a combo box below the field and not as a menu over it.
    case SH_ComboBox_Popup:
    case SH_Widget_Animation_Duration:
    case SH_DrawMenuBarSeparator:
    case SH_DialogButtonBox_ButtonsHaveIcons:
    case SH_BlinkCursorWhenTextSelected:
    case SH_ScrollBar_Transient:
    case SH_Menu_SupportsSections:
      return 0;
    case SH_MenuBar_AltKeyNavigation:
    case SH_Menu_MouseTracking:
    case SH_MenuBar_MouseTracking:
    case SH_ComboBox_ListMouseTracking:
    case SH_ItemView_ShowDecorationSelected:
      return 1;
    case SH_UnderlineShortcut:
      // True only while Alt is held. The painting asks this hint for each text, and eventFilter
      // repaints the widgets when it changes.
      return altDown_;
    case SH_ToolTip_WakeUpDelay:
      return 500;
    case SH_ToolTipLabel_Opacity:
      return 255;
    case SH_ComboBox_PopupFrameStyle:
      return int(QFrame::StyledPanel) | int(QFrame::Plain);
    case SH_DialogButtonLayout:
      // Without a desktop that has an order of its own: the default button last.
      return qEnvironmentVariableIsEmpty("XDG_CURRENT_DESKTOP") ? int(QDialogButtonBox::GnomeLayout)
                                                                : QProxyStyle::styleHint(hint, option, widget, data);
    case SH_ToolTip_Mask:
    case SH_Menu_Mask:
      // Only needed where windows do not blend. The radii are those with which the panels of menus
      // and tips are painted, so the cut follows the painted edge.
      if (auto* mask = qstyleoption_cast<QStyleHintReturnMask*>(data); mask && option && !windowsBlend()) {
        const double radius = hint == SH_Menu_Mask ? theme().measures.panelRadius : theme().measures.buttonRadius;
        QBitmap shape(option->rect.size());
        // A new bitmap has undefined contents, so it is emptied before the shape is drawn.
        shape.clear();
        QPainter painter(&shape);
        painter.setBrush(Qt::color1);
        painter.setPen(Qt::NoPen);
        painter.drawRoundedRect(QRectF(option->rect), radius, radius);
        // The painter has to let go of the bitmap before the region is made from it.
        painter.end();
        mask->region = QRegion(shape);
        return 1;
      }
      return 0;
    default:
      return QProxyStyle::styleHint(hint, option, widget, data);
  }
}

QSize ControlStyle::sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& contents,
                                     const QWidget* widget) const {
  const Measures& m = theme().measures;
  switch (type) {
    case CT_PushButton:
      if (const auto* button = qstyleoption_cast<const QStyleOptionButton*>(option)) {
        // Measured with the weight of the default button whichever this is, so that a row does not
        // move when another button becomes the default.
        const int text =
            textWidth(buttonFont(widget, widget ? widget->font() : QApplication::font(), true), button->text);
        const int icon = button->icon.isNull() ? 0 : button->iconSize.width() + (text > 0 ? m.unit : 0);
        // 18 on each side: a text of 60 without an icon gives 96, or m.pushButton if that is more.
        // A button with only an icon may be as narrow as m.row.
        return {std::max(text > 0 ? m.pushButton : m.row, text + icon + 2 * 18), m.row};
      }
      break;
    case CT_CheckBox:
    case CT_RadioButton: {
      // 8 before the text, as in subElementRect, and 2 to spare. A text of 50 gives 22 + 60 = 82;
      // without a text the box and its ring take 22.
      const int text = contents.width() > 0 ? 8 + contents.width() + 2 : 0;
      return {16 + 2 * RingRoom + text, std::max(24, contents.height())};
    }
    case CT_LineEdit:
      // The edit keeps 2 free on each side itself, hence 4 less. In a dialog 2 * 9 - 4 = 14, which
      // is the 7 and 7 that SE_LineEditContents takes off.
      return {contents.width() + 2 * fieldPadding(widget) - 4, m.row};
    case CT_ComboBox:
      // In a dialog this adds 9 + 26 + 4 = 39. The label begins at 10 and ends 26 before the edge,
      // so 3 are left over and the text is not shortened.
      return {contents.width() + fieldPadding(widget) + ListArrowRoom + 4, m.row};
    case CT_SpinBox:
      return {contents.width() + fieldPadding(widget) + StepArrowRoom, m.row};
    case CT_MenuBarItem:
      return {contents.width() + 18, m.menuBar};
    case CT_MenuItem:
      if (const auto* item = qstyleoption_cast<const QStyleOptionMenuItem*>(option)) {
        if (item->menuItemType == QStyleOptionMenuItem::Separator) return {contents.width(), 9};
        // Only the part before the tab counts here; QMenu adds the width of the shortcuts as a
        // column of its own.
        int width = item->icon.isNull() ? textWidth(item->font, item->text.section('\t', 0, 0))
                                        : item->icon.actualSize({1000, m.menuBar}).width();
        if (item->text.contains('\t')) width += 24;  // before the shortcuts
        return {MenuTextLeft + width + MenuTextRight, m.menuBar};
      }
      break;
    case CT_TabBarTab:
      if (const auto* tab = qstyleoption_cast<const QStyleOptionTab*>(option)) {
        const int width = textWidth(qtFont(TypeUse::Heading), tab->text);  // the current name is wider than the others
        // A track tab of 28 becomes a raised face of 24, as paintTab takes 2 off above and below.
        return {width + pixelMetric(PM_TabBarTabHSpace, option, widget),
                widget && widget->property(TrackProperty).toBool() ? 28 : m.row};
      }
      break;
    case CT_ItemViewItem: {
      const QSize size = QProxyStyle::sizeFromContents(type, option, contents, widget);
      return {size.width() + 16, std::max(m.menuBar, size.height())};
    }
    case CT_HeaderSection:
      return {contents.width() + 20, m.menuBar};
    case CT_ToolButton:
      // Contents wider than an icon, such as text, get 8 more; anything else ends at the width of
      // a bar button at least.
      return {std::max(contents.width() + (contents.width() > m.icon ? 8 : 0), m.button), m.button};
    case CT_ProgressBar:
      return {contents.width(), m.progress};
    case CT_Menu:
      return contents;
    default:
      break;
  }
  return QProxyStyle::sizeFromContents(type, option, contents, widget);
}

QRect ControlStyle::subElementRect(SubElement element, const QStyleOption* option, const QWidget* widget) const {
  const QRect& r = option->rect;
  // Rectangles are written for left to right and turned over within r for the other direction.
  const auto mirrored = [&](const QRect& rect) { return visualRect(option->direction, r, rect); };
  switch (element) {
    case SE_CheckBoxIndicator:
    case SE_RadioButtonIndicator:
      return mirrored({r.x() + RingRoom, r.y() + (r.height() - 16) / 2, 16, 16});
    case SE_CheckBoxContents:
    case SE_RadioButtonContents:
      // 27 from the edge, where the 8 of sizeFromContents end.
      return mirrored(r.adjusted(RingRoom + 16 + 8, 0, 0, 0));
    case SE_CheckBoxClickRect:
    case SE_RadioButtonClickRect:
      return r;
    case SE_CheckBoxLayoutItem:
    case SE_RadioButtonLayoutItem:
      // Boxes stand below the fields; the ring reaches out of the column.
      return mirrored(r.adjusted(RingRoom, 0, 0, 0));
    case SE_SliderLayoutItem:
      return r;
    case SE_PushButtonContents:
    case SE_PushButtonFocusRect:
      return r.adjusted(4, 0, -4, 0);
    case SE_LineEditContents:
      // Inside a list or value field the edit has no frame of its own.
      if (const auto* frame = qstyleoption_cast<const QStyleOptionFrame*>(option); frame && frame->lineWidth == 0)
        return r;
      return mirrored(r.adjusted(fieldPadding(widget) - 2, 1, 2 - 9, -1));
    case SE_ProgressBarGroove:
    case SE_ProgressBarContents:
    case SE_ProgressBarLabel:
      return r;
    case SE_ItemViewItemFocusRect:
      return r;
    case SE_TabBarTabText:
      return r;
    default:
      return QProxyStyle::subElementRect(element, option, widget);
  }
}

QRect ControlStyle::subControlRect(ComplexControl control, const QStyleOptionComplex* option, SubControl part,
                                   const QWidget* widget) const {
  const QRect& r = option->rect;
  const auto mirrored = [&](const QRect& rect) { return visualRect(option->direction, r, rect); };
  const int padding = fieldPadding(widget) - 2;  // the edit keeps 2 free itself
  switch (control) {
    case CC_ComboBox:
      // At least 8: a dialog field has 9 - 2 = 7 and is raised to 8, a bar field with an icon of
      // 16 has 24 - 2 = 22.
      if (part == SC_ComboBoxEditField) return mirrored(r.adjusted(std::max(8, padding), 1, -ListArrowRoom, -1));
      // right() of a QRect is its last pixel, one less than x plus width; hence the 1.
      if (part == SC_ComboBoxArrow) return mirrored({r.right() + 1 - ListArrowRoom, r.y(), ListArrowRoom, r.height()});
      // Qt opens the list below this rectangle, so the 2 become a gap between field and list.
      if (part == SC_ComboBoxListBoxPopup) return r.adjusted(0, 0, 0, 2);
      return r;
    case CC_SpinBox: {
      // With an odd height the lower arrow takes the extra pixel: 27 is split into 13 and 14.
      const int x = r.right() + 1 - StepArrowRoom, half = r.height() / 2;
      if (part == SC_SpinBoxEditField) return mirrored(r.adjusted(padding, 1, -StepArrowRoom, -1));
      if (part == SC_SpinBoxUp) return mirrored({x, r.y(), StepArrowRoom, half});
      if (part == SC_SpinBoxDown) return mirrored({x, r.y() + half, StepArrowRoom, r.height() - half});
      return r;
    }
    case CC_ScrollBar:
      if (const auto* bar = qstyleoption_cast<const QStyleOptionSlider*>(option)) {
        const bool flat = bar->orientation == Qt::Horizontal;
        const int length = flat ? r.width() : r.height();
        // In 64 bits, since the range of a long document plus a page can go beyond an int.
        const qint64 all = qint64(bar->maximum) - bar->minimum + bar->pageStep;
        int handle = length;
        // A length of 200, a range of 0 to 300 and a page of 100 give 100 * 200 / 400 = 50. The
        // lower limit is never above the length, as std::clamp needs, even in a bar shorter than
        // 24. With nothing to scroll the handle fills the bar.
        if (bar->maximum > bar->minimum)
          handle = std::clamp(int(qint64(bar->pageStep) * length / std::max<qint64>(1, all)),
                              std::min(length, pixelMetric(PM_ScrollBarSliderMin, option, widget)), length);
        // The handle moves within what it leaves free: in the same example position 150 lies at 75
        // of 150, with 75 remaining after it.
        const int at =
            sliderPositionFromValue(bar->minimum, bar->maximum, bar->sliderPosition, length - handle, bar->upsideDown);
        const auto along = [&](int from, int size) {
          return flat ? QRect(r.x() + from, r.y(), size, r.height()) : QRect(r.x(), r.y() + from, r.width(), size);
        };
        switch (part) {
          case SC_ScrollBarGroove:
            return r;
          case SC_ScrollBarSlider:
            return along(at, handle);
          case SC_ScrollBarSubPage:
            return along(0, at);
          case SC_ScrollBarAddPage:
            return along(at + handle, length - at - handle);
          default:
            return {};  // no arrows at the ends
        }
      }
      break;
    case CC_Slider:
      if (const auto* slider = qstyleoption_cast<const QStyleOptionSlider*>(option)) {
        const bool flat = slider->orientation == Qt::Horizontal;
        const QRect inside = r.adjusted(RingRoom, RingRoom, -RingRoom, -RingRoom);
        if (part == SC_SliderGroove) return inside;
        if (part != SC_SliderHandle) break;
        // The knob of 14 stays inside, so its way is shorter by that: a room of 114 has a way of
        // 100.
        const int length = (flat ? inside.width() : inside.height()) - 14;
        const int at = sliderPositionFromValue(slider->minimum, slider->maximum, slider->sliderPosition, length,
                                               slider->upsideDown);
        // 6 and not 7, because center() rounds down: for pixels 3 to 16 it is 9, and 9 - 6 = 3
        // puts the knob exactly on them.
        return flat ? QRect(inside.x() + at, inside.center().y() - 6, 14, 14)
                    : QRect(inside.center().x() - 6, inside.y() + at, 14, 14);
      }
      break;
    case CC_GroupBox: {
      // A group has no frame, only a heading above its contents; both rectangles come from the
      // same height, so they cannot overlap.
      const int heading = QFontMetrics(qtFont(TypeUse::Heading)).height();
      if (part == SC_GroupBoxLabel) return {r.x(), r.y(), r.width(), heading};
      if (part == SC_GroupBoxContents) return r.adjusted(0, heading + theme().measures.headingGap, 0, 0);
      break;
    }
    default:
      break;
  }
  return QProxyStyle::subControlRect(control, option, part, widget);
}

}  // namespace fv
