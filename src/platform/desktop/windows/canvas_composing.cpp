// Input methods: they are told where the caret is, and what they compose stands at it until it is typed.
#include <QGuiApplication>
#include <QInputMethodEvent>
#include <QPainter>
#include <algorithm>

#include "platform/desktop/look/qt_theme.h"
#include "platform/desktop/windows/caret.h"
#include "platform/desktop/windows/qt_canvas.h"
#include "platform/desktop/windows/qt_windows.h"
#include "platform/graphics/pixels/qt_values.h"

namespace fv {

// Above the canvas, so that the text below stays as it is.
class ComposedText : public QWidget {
 public:
  explicit ComposedText(QWidget* canvas) : QWidget(canvas) { setAttribute(Qt::WA_TransparentForMouseEvents); }

  void show(const QString& text, int cursor) {
    text_ = text;
    cursor_ = cursor;
    const Rect caret = caretArea();
    QFont letters = qtFont(TypeUse::Base);
    letters.setPixelSize(std::clamp(caret.height() * 3 / 4, 12, 48));
    setFont(letters);
    const QSize size = QFontMetrics(letters).size(Qt::TextSingleLine, text) + QSize(2 * Side + 1, Below);
    const int left = std::min(caret.left, parentWidget()->width() - size.width());
    setGeometry(std::max(0, left), caret.top + (caret.height() - size.height()) / 2, size.width(), size.height());
    setVisible(!text.isEmpty());
    update();
  }

 protected:
  void paintEvent(QPaintEvent*) override {
    QPainter painter(this);
    painter.fillRect(rect(), qtColor(Role::Field));
    painter.setPen(qtColor(Role::Text));
    painter.drawText(rect().adjusted(Side, 0, 0, -Below), Qt::AlignVCenter | Qt::TextSingleLine, text_);
    painter.fillRect(Side, height() - Below, width() - 2 * Side, 1, qtColor(Role::Accent));
    if (cursor_ >= 0)
      painter.fillRect(Side + fontMetrics().horizontalAdvance(text_.first(cursor_)), 0, 1, height(),
                       qtColor(Role::Text));
  }

 private:
  static constexpr int Side = 3, Below = 3;
  QString text_;
  int cursor_ = -1;  // among its letters; -1: not shown
};

void CanvasWidget::compose(const QInputMethodEvent& event) {
  const QString& text = event.preeditString();
  if (text.isEmpty() && !composed_) return;
  int cursor = -1;
  for (const QInputMethodEvent::Attribute& attribute : event.attributes())
    if (attribute.type == QInputMethodEvent::Cursor && attribute.length > 0)
      cursor = std::clamp(attribute.start, 0, int(text.size()));
  if (!composed_) composed_ = new ComposedText(this);
  composed_->show(text, cursor);
}

void CanvasWidget::finishComposing() {
  if (composed_ && composed_->isVisible()) QGuiApplication::inputMethod()->commit();
}

QVariant CanvasWidget::inputMethodQuery(Qt::InputMethodQuery query) const {
  const bool hasCaret = CanvasState::of(caretOwner()) == state;
  if (query == Qt::ImEnabled) return hasCaret;
  if (query == Qt::ImCursorRectangle && hasCaret) return toQt(caretArea());
  return QWidget::inputMethodQuery(query);
}

void tellInputMethod() {
  static Canvas owner;
  static Rect area;
  if (!qApp || (owner == caretOwner() && area == caretArea())) return;  // a paint hides it for a moment
  owner = caretOwner();
  area = caretArea();
  QGuiApplication::inputMethod()->update(Qt::ImEnabled | Qt::ImCursorRectangle);
}

}  // namespace fv
