#include "platform/desktop/windows/canvas_text.h"

#include <QAccessible>
#include <algorithm>

#include "platform/desktop/windows/qt_canvas.h"
#include "platform/desktop/windows/qt_event_loop.h"
#include "platform/graphics/pixels/qt_values.h"

namespace fv {

namespace {

int lengthOf(const CanvasText& text) { return int(text.letters.size()); }

QString lettersOf(const CanvasText& text, int start, int end) {
  start = std::clamp(start, 0, lengthOf(text));
  end = std::clamp(end < 0 ? lengthOf(text) : end, start, lengthOf(text));
  return QString::fromUtf16(text.letters.data() + start, end - start);
}

bool isBlank(char16_t letter) { return letter <= u' ' || letter == 0xA0; }
bool endsSentence(char16_t letter) { return letter == u'.' || letter == u'!' || letter == u'?'; }

bool begins(const CanvasText& text, int place, TextUnit unit) {
  if (place == 0 || unit == TextUnit::Letter) return true;
  if (unit == TextUnit::Line) return std::ranges::binary_search(text.lines, place);
  if (unit == TextUnit::All) return false;
  const std::u16string_view before = std::u16string_view(text.letters).substr(0, std::size_t(place));
  if (before.back() == u'\n') return true;
  if (unit == TextUnit::Paragraph || place == lengthOf(text)) return false;
  if (!isBlank(before.back()) || isBlank(text.letters[std::size_t(place)])) return false;
  const std::size_t last = before.find_last_not_of(u" \t");
  return unit == TextUnit::Word || (last != before.npos && endsSentence(before[last]));
}

class TextAccess : public QAccessibleTextInterface {
 public:
  explicit TextAccess(std::weak_ptr<CanvasState> canvas) : canvas_(std::move(canvas)) {}

  int selectionCount() const override { return text().caret != text().anchor; }
  void selection(int index, int* start, int* end) const override {
    const auto [first, last] = std::minmax(text().caret, text().anchor);
    const bool exists = index == 0 && first != last;
    *start = exists ? first : 0;
    *end = exists ? last : 0;
  }
  void addSelection(int start, int end) override { select(start, end); }
  void setSelection(int, int start, int end) override { select(start, end); }
  void removeSelection(int) override { select(text().caret, text().caret); }

  int cursorPosition() const override { return text().caret; }
  void setCursorPosition(int place) override { select(place, place); }

  int characterCount() const override { return lengthOf(text()); }
  QString text(int start, int end) const override { return lettersOf(text(), start, end); }
  QString textAtOffset(int place, QAccessible::TextBoundaryType unit, int* start, int* end) const override {
    return unitAt(place, unit, start, end);
  }
  QString textBeforeOffset(int place, QAccessible::TextBoundaryType unit, int* start, int* end) const override {
    unitAt(place, unit, start, end);
    return *start > 0 ? unitAt(*start - 1, unit, start, end) : nothing(start, end);
  }
  QString textAfterOffset(int place, QAccessible::TextBoundaryType unit, int* start, int* end) const override {
    unitAt(place, unit, start, end);
    return *end > *start && begins(text(), *end, TextUnit(unit)) ? unitAt(*end, unit, start, end) : nothing(start, end);
  }
  QString attributes(int place, int* start, int* end) const override {
    *start = 0;
    *end = characterCount();
    const std::vector<TextLook> looks = text().looks ? text().looks() : std::vector<TextLook>();
    const auto behind = std::ranges::upper_bound(looks, place, {}, &TextLook::start);
    if (behind == looks.begin()) return {};
    if (behind != looks.end()) *end = behind->start;
    *start = (behind - 1)->start;
    return toQt((behind - 1)->look);
  }

  QRect characterRect(int place) const override {
    const auto canvas = canvas_.lock();
    if (!canvas || !canvas->widget || !text().letterAt || place < 0 || place > characterCount()) return {};
    return toQt(text().letterAt(place)).translated(canvas->widget->mapToGlobal(QPoint()));
  }
  int offsetAtPoint(const QPoint& point) const override {
    for (int place = 0; place < characterCount(); ++place)
      if (characterRect(place).contains(point)) return place;
    return -1;
  }
  void scrollToSubstring(int, int) override {}

 private:
  const CanvasText& text() const {
    static const CanvasText none;
    const auto canvas = canvas_.lock();
    if (!canvas || canvas->dead || !canvas->textSource) return none;
    if (!canvas->text) canvas->text = canvas->textSource();
    return *canvas->text;
  }
  void select(int anchor, int caret) {
    if (!text().select) return;
    const int end = characterCount();
    runInOrder([select = text().select, from = std::clamp(anchor, 0, end), to = std::clamp(caret, 0, end)] {
      select(from, to);
    });
  }

  QString unitAt(int place, QAccessible::TextBoundaryType unit, int* start, int* end) const {
    static_assert(int(TextUnit::Line) == QAccessible::LineBoundary && int(TextUnit::All) == QAccessible::NoBoundary);
    const TextSpan span = unitAround(text(), place, TextUnit(unit));
    *start = span.start;
    *end = span.end;
    return text(span.start, span.end);
  }
  static QString nothing(int* start, int* end) {
    *start = *end = -1;
    return {};
  }

  std::weak_ptr<CanvasState> canvas_;
};

// One stretch differs: what stands around it is the same.
void tellLetters(QWidget& widget, const CanvasText& before, const CanvasText& now) {
  const auto [old, fresh] = std::ranges::mismatch(before.letters, now.letters);
  const int start = int(old - before.letters.begin());
  int oldEnd = lengthOf(before), end = lengthOf(now);
  while (oldEnd > start && end > start && before.letters[std::size_t(oldEnd) - 1] == now.letters[std::size_t(end) - 1])
    --oldEnd, --end;
  if (oldEnd > start) {
    QAccessibleTextRemoveEvent event(&widget, start, lettersOf(before, start, oldEnd));
    QAccessible::updateAccessibility(&event);
  }
  if (end > start) {
    QAccessibleTextInsertEvent event(&widget, start, lettersOf(now, start, end));
    QAccessible::updateAccessibility(&event);
  }
}

}  // namespace

// The toolkit's own search for words never ends where the last one has nothing behind it.
TextSpan unitAround(const CanvasText& text, int place, TextUnit unit) {
  TextSpan span{std::clamp(place, 0, lengthOf(text)), 0};
  span.end = std::min(span.start + 1, lengthOf(text));
  while (!begins(text, span.start, unit)) --span.start;
  while (span.end < lengthOf(text) && !begins(text, span.end, unit)) ++span.end;
  return span;
}

std::unique_ptr<QAccessibleTextInterface> textAccess(const std::shared_ptr<CanvasState>& canvas) {
  return std::make_unique<TextAccess>(canvas);
}

void setCanvasText(const Canvas& canvas, std::function<CanvasText()> text) {
  if (const auto state = CanvasState::of(canvas)) state->textSource = std::move(text);
}

void tellCanvasText(const Canvas& canvas) {
  const auto state = CanvasState::of(canvas);
  if (!state || !QAccessible::isActive() || !state->textSource) return;
  const CanvasText before = std::exchange(state->text, state->textSource()).value_or(CanvasText());
  const CanvasText& now = *state->text;
  const bool isSame = before.number == now.number;
  if (isSame && before.letters != now.letters) tellLetters(*state->widget, before, now);
  if (isSame && before.caret == now.caret && before.anchor == now.anchor) return;
  QAccessibleTextCursorEvent moved(state->widget, now.caret);
  QAccessible::updateAccessibility(&moved);
  if (before.caret == before.anchor && now.caret == now.anchor) return;
  const auto [first, last] = std::minmax(now.caret, now.anchor);
  QAccessibleTextSelectionEvent selected(state->widget, first, last);
  QAccessible::updateAccessibility(&selected);
}

}  // namespace fv
