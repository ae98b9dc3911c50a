/*
 * Shows a question with its buttons and waits for the answer. The answer desk is asked first and
 * may reply without a box. Otherwise a frame is built from the box's type and texts, laid out by
 * hand to a fixed size and shown over a window, while a nested event loop runs until a button or
 * closing has set the answer. If the program ends meanwhile, the caller gets the answer that
 * closing stands for.
 */
#include "platform/desktop/dialogs/message_box.h"

#include <QDialogButtonBox>
#include <QKeyEvent>
#include <QLabel>
#include <QPushButton>
#include <QStyle>
#include <algorithm>

#include "platform/desktop/answer_desk.h"
#include "platform/desktop/dialogs/qt_dialog.h"
#include "platform/desktop/look/qt_control_style.h"
#include "platform/desktop/look/qt_faces.h"
#include "platform/desktop/look/qt_theme.h"
#include "platform/desktop/windows/event_loop.h"
#include "platform/desktop/windows/window.h"

namespace fv {
namespace {

constexpr int BoxWidth = 452;
constexpr int SignSide = 40;
constexpr int TextGap = 16;
constexpr int ButtonGap = 20;  // above the buttons

struct Sign {
  const char* letter;
  Role color;
  bool tinted;  // on the tint of what is chosen, else on its own color at 16 %
};

// The mask leaves the bits that choose the sign, so those for buttons and default don't disturb
// the comparison. A null letter means no sign, and the layout then gives its room to the text.
Sign signOf(unsigned type) {
  switch (type & 0x70) {
    case BoxStop:
      return {"!", Role::Error, false};
    case BoxWarning:
      return {"!", Role::Warning, false};
    case BoxInformation:
      return {"i", Role::OnTint, true};
    case BoxQuestion:
      return {"?", Role::OnTint, true};
    default:
      return {nullptr, Role::OnTint, true};
  }
}

class SignWidget : public QWidget {
 public:
  SignWidget(const Sign& sign, QWidget* parent) : QWidget(parent), sign_(sign) { setFixedSize(SignSide, SignSide); }

 protected:
  void paintEvent(QPaintEvent*) override {
    QPainter painter(this);
    QColor back = qtColor(sign_.tinted ? Role::Tint : sign_.color);
    if (!sign_.tinted) back.setAlphaF(0.16f);
    faces::box(painter, rect(), SignSide / 2, back);
    QFont font = qtFont(TypeUse::Heading);
    font.setPixelSize(22);
    painter.setFont(font);
    painter.setPen(qtColor(sign_.color));
    painter.drawText(rect(), Qt::AlignCenter, sign_.letter);
  }

 private:
  Sign sign_;
};

// The letter after & is underlined and also works as a plain key in the box. These words are used
// where the caller gave no text for the answer.
const char* usualText(BoxAnswer answer) {
  switch (answer) {
    case BoxAnswer::Ok:
      return "OK";
    case BoxAnswer::Cancel:
      return "Cancel";
    case BoxAnswer::Retry:
      return "&Retry";
    case BoxAnswer::Yes:
      return "&Yes";
    case BoxAnswer::No:
      return "&No";
  }
  return "";
}

// Its answer stays empty until a button is clicked or the box is cancelled; the waiting loop ends
// when it is set.
class BoxFrame : public DialogFrame {
 public:
  BoxFrame(const Window& owner, const MessageBox& box);

  std::optional<BoxAnswer> answer;

 protected:
  void keyPressEvent(QKeyEvent* event) override;

 private:
  void addButtons(const MessageBox& box, const std::vector<BoxAnswer>& answers);
  QLabel* addText(const QString& text, TypeUse use);
  void layOut(const std::vector<QLabel*>& lines, const Sign& sign);

  std::vector<QPushButton*> buttons_;
};

BoxFrame::BoxFrame(const Window& owner, const MessageBox& box) : DialogFrame(owner, true) {
  const std::vector<BoxAnswer> answers = boxAnswers(box.type);
  const BoxAnswer closed = closedAnswer(box.type);
  setWindowTitle(toQt(box.caption));
  accepted = [this] { pressDefault(*this); };
  // The closing answer is copied into the function, which runs after the constructor has returned.
  cancelled = [this, closed] { answer = closed; };

  addButtons(box, answers);

  // The question, and below it what explains it.
  const QString text = toQt(box.text).trimmed();
  // "Save changes?\n\nThey will be lost." splits at 13 into question and explanation. Without a
  // blank line the index is -1, for which Qt's left() gives the whole text.
  const qsizetype blank = text.indexOf("\n\n");
  std::vector<QLabel*> lines{addText(text.left(blank), TypeUse::Question)};
  if (blank >= 0) lines.push_back(addText(text.mid(blank).trimmed(), TypeUse::Base));
  // Screen readers say more than two words by themselves.
  if (text.simplified().count(u' ') < 2) setAccessibleDescription(text);
  layOut(lines, signOf(box.type));
}

void BoxFrame::addButtons(const MessageBox& box, const std::vector<BoxAnswer>& answers) {
  const std::size_t first = box.type & BoxSecondDefault ? 1 : 0;
  for (std::size_t i = 0; i < answers.size(); ++i) {
    const std::string& own = box.buttonTexts[std::size_t(answers[i])];
    auto* button = new QPushButton(own.empty() ? QString(usualText(answers[i])) : toQt(own), this);
    // Otherwise a button would become the default as soon as it got the focus.
    button->setAutoDefault(false);
    // Asking for the second button with a single one present falls back to it: min(1, 0) is 0.
    button->setDefault(i == std::min(first, answers.size() - 1));
    if (button->isDefault()) button->setFocus();
    QObject::connect(button, &QPushButton::clicked, this, [this, meant = answers[i]] { answer = meant; });
    buttons_.push_back(button);
  }
}

void BoxFrame::layOut(const std::vector<QLabel*>& lines, const Sign& sign) {
  const Measures& m = theme().measures;
  const int left = m.dialogSide + (sign.letter ? SignSide + TextGap : 0);
  // Starts one gap below zero, as there is one gap fewer than buttons: three of 80 with gaps of 8
  // give -8 + 3 * 88 = 256.
  int buttonsWidth = -m.rowGap;
  for (const QPushButton* button : buttons_) buttonsWidth += button->sizeHint().width() + m.rowGap;
  // The usual width grows when long button texts need more. It has to be settled before the lines
  // are measured, as their height depends on where they wrap.
  const int width = std::max(BoxWidth, buttonsWidth + 2 * m.dialogSide);
  const int room = width - left - m.dialogSide;

  int height = m.rowGap * int(lines.size() - 1);
  for (const QLabel* line : lines) height += line->heightForWidth(room);
  const int inside = std::max(height, sign.letter ? SignSide : 0);
  const int top = TextGap;
  if (sign.letter) (new SignWidget(sign, this))->move(m.dialogSide, top);
  // Centers short text beside the sign: 20 high next to 40 begins 10 lower. Text taller than the
  // sign begins at the top.
  int y = top + (inside - height) / 2;
  for (QLabel* line : lines) {
    const int lineHeight = line->heightForWidth(room);
    line->setGeometry(left, y, room, lineHeight);
    y += lineHeight + m.rowGap;
  }

  // Where the default button stands last, the row is read from the other end.
  std::vector<QPushButton*> row = buttons_;
  const int order = style()->styleHint(QStyle::SH_DialogButtonLayout, nullptr, this);
  // Turns just the copy, so the list of buttons keeps the order of the answers.
  if (order == QDialogButtonBox::GnomeLayout || order == QDialogButtonBox::MacLayout) std::ranges::reverse(row);
  const int below = top + inside + ButtonGap;
  placeButtonRow(row, {m.dialogSide, below, width - 2 * m.dialogSide, m.row});
  setFixedSize(width, below + m.row + m.dialogBottom);
}

QLabel* BoxFrame::addText(const QString& text, TypeUse use) {
  auto* label = new QLabel(text, this);
  // Qt would otherwise guess the format and could take a name with angle brackets for markup.
  label->setTextFormat(Qt::PlainText);  // names of files are in it
  label->setWordWrap(true);
  setTextLook(*label, use);
  return label;
}

void BoxFrame::keyPressEvent(QKeyEvent* event) {
  // The underlined letters work without Alt, as there is nothing to type into.
  for (QPushButton* button : buttons_) {
    const QKeySequence mnemonic = QKeySequence::mnemonic(button->text());
    // The sequence for "&Yes" is Alt+Y, and its key alone is compared, so a plain Y clicks the
    // button. A text without & gives an empty sequence, which has no first element to read.
    if (event->modifiers() == Qt::NoModifier && !mnemonic.isEmpty() && mnemonic[0].key() == event->key())
      return button->click();
  }
  DialogFrame::keyPressEvent(event);
}

}  // namespace

BoxAnswer showMessageBox(const Window& owner, const MessageBox& box) {
  if (const auto answer = answerDesk().box(box)) return *answer;
  const Window active = activeWindow();
  // Without an owner the box goes over the active window, and without that over the main one.
  const Window over = owner ? owner : active ? active : mainWindow();
  BoxFrame frame(over, box);
  frame.showCentered(over);
  // The program ends: as if the box had been closed.
  if (!handleEventsUntil([&] { return frame.answer.has_value(); })) return closedAnswer(box.type);
  // The loop ended because the answer was set, so there is a value to read.
  return *frame.answer;
}

}  // namespace fv
