/*
 * Answers a click in the "what's this" mode with help from the dialog's listener.
 * explainNextClick() starts the mode, and DialogFrame::event() takes the click, ends the mode and
 * passes on the part under the pointer. DialogState::explain() finds the control around that part,
 * hands the words that belong to it to the listener and shows the answer in a HelpTip. An answer
 * without text shows nothing.
 */
#include "platform/desktop/dialogs/control_help.h"

#include <QHelpEvent>
#include <QKeyEvent>
#include <QLabel>
#include <QScreen>
#include <QStyleHintReturnMask>
#include <QStyleOption>
#include <QStylePainter>
#include <QToolTip>
#include <QWhatsThis>
#include <algorithm>
#include <string>
#include <vector>

#include "platform/desktop/dialogs/qt_dialog.h"
#include "platform/desktop/look/qt_desktop_look.h"
#include "platform/graphics/pixels/qt_values.h"

namespace fv {

namespace {

// Looks like a tip, and stays until the next press or key.
class HelpTip : public QLabel {
 public:
  HelpTip(const ControlHelp& help, QWidget* owner) : QLabel(owner, Qt::Popup) {
    // The tip deletes itself when it closes, so explain() can create it and keep no pointer.
    setAttribute(Qt::WA_DeleteOnClose);
    if (windowsBlend()) setAttribute(Qt::WA_TranslucentBackground);
    setPalette(QToolTip::palette());
    setForegroundRole(QPalette::ToolTipText);
    setFont(QToolTip::font());
    setMargin(Padding);
    setText("<b>" + toQt(help.name).toHtmlEscaped() + "</b><br>" + toQt(help.text).toHtmlEscaped());
    // Measured before word wrap is on, while the width is still that of the unbroken lines. A text
    // of 200 pixels keeps 200; one of 520 is cut to 340 and wraps, and the height follows from
    // that.
    const int natural = sizeHint().width();
    setWordWrap(true);
    setFixedWidth(std::min(natural, Widest));
    setFixedHeight(heightForWidth(width()));
  }

  // Below the pointer, wholly on its screen.
  void showAt(QPoint place) {
    static constexpr int BelowPointer = 16;
    const QRect room = screen()->availableGeometry();
    const int below = place.y() + BelowPointer;
    // On a screen from 0 to 1919 a tip 340 wide asked for at 1800 moves to 1579. The inner max
    // keeps the upper bound from falling below the lower one when the tip is wider than the
    // screen, which clamp doesn't allow.
    move(std::clamp(place.x(), room.left(), std::max(room.left(), room.right() - width())),
         below + height() > room.bottom() ? place.y() - height() : below);
    show();
  }

 protected:
  void paintEvent(QPaintEvent* event) override {
    QStylePainter painter(this);
    QStyleOptionFrame option;
    option.initFrom(this);
    painter.drawPrimitive(QStyle::PE_PanelTipLabel, option);
    // Ended before the label paints its text, since only one painter may be active on a widget.
    painter.end();
    QLabel::paintEvent(event);
  }
  void resizeEvent(QResizeEvent* event) override {
    QStyleHintReturnMask mask;
    QStyleOption option;
    option.initFrom(this);
    // The style's outline depends on the size, so the mask is set anew at each resize.
    if (style()->styleHint(QStyle::SH_ToolTip_Mask, &option, this, &mask)) setMask(mask.region);
    QLabel::resizeEvent(event);
  }
  void mousePressEvent(QMouseEvent*) override { close(); }
  void keyPressEvent(QKeyEvent*) override { close(); }

 private:
  static constexpr int Padding = 10, Widest = 340;
};

}  // namespace

// A field has none of its own, and what is in it is the user's.
static bool hasWords(ControlKind kind) {
  return kind == ControlKind::Label || kind == ControlKind::Check || kind == ControlKind::Radio ||
         kind == ControlKind::Button || kind == ControlKind::Group;
}

// The control's own words come first, then those of labels that have it as buddy, then its
// heading. Empty ones are dropped.
static std::vector<std::string> wordsOf(const DialogState& dialog, ControlState& control) {
  std::vector<std::string> words;
  if (hasWords(control.about.kind)) words.push_back(control.handle().text());
  const auto addWhere = [&](const auto& speaksForIt) {
    for (const auto& each : dialog.built.controls) {
      if (each->widget && speaksForIt(each->widget.data())) words.push_back(each->handle().text());
    }
  };
  addWhere([&](const QWidget* other) {
    const auto* label = qobject_cast<const QLabel*>(other);
    return label && label->buddy() && label->buddy() == control.widget;
  });
  addWhere([&](const QWidget* other) { return other == control.heading; });
  std::erase(words, "");
  return words;
}

void explainNextClick() { QWhatsThis::enterWhatsThisMode(); }

bool DialogFrame::event(QEvent* event) {
  if (!explain || (event->type() != QEvent::WhatsThis && event->type() != QEvent::QueryWhatsThis))
    return QDialog::event(event);
  event->accept();  // the pointer says so, too
  if (event->type() == QEvent::QueryWhatsThis) return true;
  QWhatsThis::leaveWhatsThisMode();
  const auto& click = static_cast<const QHelpEvent&>(*event);
  // A click on the bare dialog has no child under it and ends the mode without help.
  if (const QWidget* part = childAt(mapFromGlobal(click.globalPos()))) explain(*part, click.globalPos());
  return true;
}

void DialogState::explain(const QWidget& part, QPoint screen) {
  // A part inside an inner dialog belongs to that dialog's listener, so these are asked before the
  // dialog's own controls.
  for (const auto& each : inner) {
    if (each->widget && each->widget->isAncestorOf(&part)) return each->explain(part, screen);
  }
  // The click may land on an inner part, such as the line field of a combo, so ancestors count
  // too.
  const auto isUnder = [&part](const auto& each) {
    return each->widget && (each->widget == &part || each->widget->isAncestorOf(&part));
  };
  const auto control = std::ranges::find_if(built.controls, isUnder);
  const bool found = control != built.controls.end();
  ControlHelp help;
  // The listener is asked even when no control was hit, then with an empty list.
  tell([&](Dialog d) { help = listener.help(d, found ? wordsOf(*this, **control) : std::vector<std::string>()); });
  if (!help.text.empty()) (new HelpTip(help, widget))->showAt(screen);
}

}  // namespace fv
