#include "textedit/caret_moves.h"

#include <algorithm>

#include "docfile/undo_steps.h"
#include "model/object_queries.h"
#include "model/text_objects.h"
#include "text/frame_text_walks.h"
#include "text/line_records.h"
#include "text/range_attributes.h"
#include "text/reflow_queue.h"
#include "text/story_cursor.h"
#include "text/text_parts.h"
#include "textedit/caret_editing.h"
#include "textedit/story_steps.h"
#include "textedit/text_deletion.h"
#include "textedit/text_highlight.h"

namespace fv {

std::optional<CaretMove> caretMoveOf(Key key, bool control) {
  switch (key) {
    case Key::Left:
      return control ? CaretMove::WordLeft : CaretMove::Left;
    case Key::Right:
      return control ? CaretMove::WordRight : CaretMove::Right;
    case Key::Up:
      return CaretMove::Up;
    case Key::Down:
      return CaretMove::Down;
    case Key::PageUp:
      return CaretMove::FirstLine;
    case Key::PageDown:
      return CaretMove::LastLine;
    case Key::Home:
      return control ? CaretMove::TextStart : CaretMove::LineStart;
    case Key::End:
      return control ? CaretMove::TextEnd : CaretMove::LineEnd;
    default:
      return std::nullopt;
  }
}

// ---- Moves

static TextPosition wordLeft(const TextData& text, std::int32_t word) {
  TextItem item = itemsAround(text, word).before;
  const auto stepBack = [&] { item = itemsAround(text, item.first).before; };
  while (item.kind == TextItem::Space) stepBack();
  if (item.kind == TextItem::ParagraphEnd || item.kind == TextItem::LineBreak) return {caretWord(text, item.first)};
  std::int32_t start = item.first;
  while (item.kind == TextItem::Letter || item.kind == TextItem::Field) {
    start = item.first;
    stepBack();
  }
  return {caretWord(text, start)};
}

static TextPosition wordRight(const TextData& text, std::int32_t word) {
  TextItem item = itemsAround(text, word).behind;
  const auto stepOn = [&] { item = itemsAround(text, item.end).behind; };
  if (item.kind == TextItem::ParagraphEnd || item.kind == TextItem::LineBreak) return {caretWord(text, item.end)};
  while (item.kind == TextItem::Letter || item.kind == TextItem::Field) stepOn();
  while (item.kind == TextItem::Space) stepOn();
  return {caretWord(text, item.first)};
}

static TextPosition onLine(PageObject* text, int line, const CaretSpot& spot) {
  std::optional<std::int32_t>& column = textEdit().column;
  if (!column) column = spot.x;
  return PickColumn(text, line, *column);
}

// From a place in the text; none when the move leads out of it.
static std::optional<TextPosition> moved(PageObject* text, CaretMove move, TextPosition from) {
  const TextData& data = *text->as<TextData>();
  const auto spot = [&] { return WordToTextPosition(text, from); };
  const ItemsAround around = itemsAround(data, from.word);
  const bool atStart = around.before.kind == TextItem::None, atEnd = around.behind.kind == TextItem::TextEnd;
  switch (move) {
    case CaretMove::Left:
      return atStart ? std::nullopt : std::optional(TextPosition{caretWord(data, around.before.first)});
    case CaretMove::Right:
      return atEnd ? std::nullopt : std::optional(TextPosition{caretWord(data, around.behind.end)});
    case CaretMove::WordLeft:
      return atStart ? std::nullopt : std::optional(wordLeft(data, from.word));
    case CaretMove::WordRight:
      return atEnd ? std::nullopt : std::optional(wordRight(data, from.word));
    case CaretMove::Up:
      if (const CaretSpot at = spot(); at.line > 1) return onLine(text, at.line - 1, at);
      return std::nullopt;
    case CaretMove::Down:
      if (const CaretSpot at = spot(); at.line < int(textLines(text).lines.size())) {
        return onLine(text, at.line + 1, at);
      }
      return std::nullopt;
    case CaretMove::FirstLine:
      return onLine(text, 1, spot());
    case CaretMove::LastLine:
      return onLine(text, int(textLines(text).lines.size()), spot());
    case CaretMove::LineStart:
      return lineSide(text, spot().line, LineSide::Start);
    case CaretMove::LineEnd:
      return lineSide(text, spot().line, LineSide::End);
    case CaretMove::TextStart:
      return TextPosition{caretWord(data, 0)};
    case CaretMove::TextEnd:
      return TextPosition{caretWord(data, data.words.size())};
  }
  return std::nullopt;
}

static bool keepsColumn(CaretMove move) { return move >= CaretMove::Up && move <= CaretMove::LastLine; }
static bool goesBack(CaretMove move) {
  return move == CaretMove::Left || move == CaretMove::WordLeft || move == CaretMove::Up;
}

// Into the text before or behind, when a frame shows it.
static bool enterNeighbour(CaretMove move) {
  const std::optional<std::int32_t> column = textEdit().column;
  RunPendingReflow(ViewUpdate::Now);  // else it would run on the way, and texts might come and go
  PageObject* text = editedText();
  if (!text || !IsPageTextFrame(text)) return false;
  PageObject* next = goesBack(move) ? textBefore(text) : textBehind(text);
  if (!next || TestFrameFlag(next, FrameFlags::Overflow) || !(next = turnToText(next))) return false;
  const int line = goesBack(move) ? int(textLines(next).lines.size()) : 1;
  const std::int32_t side = goesBack(move) ? next->as<TextData>()->words.size() : 0;
  if (!EnterTextAtWord(next, side)) return false;
  if (keepsColumn(move) && column) {
    setTextCaret(PickColumn(next, line, *column));
    textEdit().column = column;
  }
  scrollToCaret();
  return true;
}

bool NavigateKey(CaretMove move, MoveWith with) {
  PageObject* text = editedText();
  if (!text) return false;
  const TextState& state = currentTextState();
  const bool selected = hasTextSelection(), extends = with == MoveWith::Selection;
  const bool fromEnd = selected && (extends ? textEdit().endMoves : !goesBack(move));
  const TextPosition from{fromEnd ? state.selectionEnd : state.selectionStart, !selected && textEdit().atLineEnd};
  if (!keepsColumn(move)) textEdit().column.reset();
  std::optional<TextPosition> to = moved(text, move, from);
  if (selected && !extends && (move == CaretMove::Left || move == CaretMove::Right)) to = from;
  if (!to) return !extends && enterNeighbour(move);
  if (!selected && *to == from) return false;
  if (extends) {
    MoveSelectionEnd(*to);
  } else {
    setTextCaret(*to);
  }
  scrollToCaret();
  return true;
}

// ---- Deleting

static void deleteItem(const TextItem& item) {
  TextState& state = currentTextState();
  DeleteStoryRange(state, item.first, item.end);
  state.selectionStart = item.first;
}

// A column's end is no wall: at the start of a later part of a block, and at the end of an earlier one, both are joined
// before something is deleted between them.
static bool deleteAcrossParts(DeleteKey key) {
  RunPendingReflow(ViewUpdate::Now);
  PageObject* text = editedText();
  if (!text || !IsPageTextFrame(text)) return false;
  PageObject* first = key == DeleteKey::Backspace ? textBefore(text) : text;
  PageObject* second = key == DeleteKey::Backspace ? text : textBehind(text);
  if (!first || !second || !continuesBlock(second)) return false;
  const ObjectId id = second->id;
  if (first != text) {
    first = turnToText(first);
    if (!first || !EnterTextAtWord(first, first->as<TextData>()->words.size())) return false;
  }
  const TextEditStep step;
  TextState& state = currentTextState();
  const std::int32_t place = state.selectionStart;
  second = textBehind(first);
  if (!second || second->id != id) return false;
  const bool sameParagraph = continuesParagraph(second);
  passColumnOn(second);
  if (!JoinText(first, second)) return false;
  const ItemsAround around = itemsAround(*state.text, place);
  state.selectionStart = place;
  deleteItem(key == DeleteKey::Backspace && sameParagraph ? around.before : around.behind);
  QueueFrameReflow(first, std::max(state.selectionStart - 1, 0));
  return true;
}

bool DeleteCharKey(DeleteKey key) {
  if (hasTextSelection()) return DeleteTextSelection();
  if (!hasTextCaret()) return false;
  const TextState& state = currentTextState();
  const ItemsAround around = itemsAround(*state.text, state.selectionStart);
  const TextItem item = key == DeleteKey::Backspace ? around.before : around.behind;
  if (item.kind == TextItem::None || item.kind == TextItem::TextEnd) return deleteAcrossParts(key);
  const TextEditStep step;
  deleteItem(item);
  return true;
}

// ---- Kerning

static std::optional<TextItem> kernedLetter() {
  if (!hasTextCaret()) return std::nullopt;
  const TextState& state = currentTextState();
  const ItemsAround around = itemsAround(*state.text, state.selectionStart);
  if (around.before.kind != TextItem::Letter || !around.behind.isText()) return std::nullopt;
  return around.before;
}

std::optional<int> pairKerning() {
  const std::optional<TextItem> letter = kernedLetter();
  if (!letter) return std::nullopt;
  const TextReading reading(editedText());
  CursorToWord(*reading, letter->first);
  return reading->cursor.attributes.letterSpacing;
}

bool setPairKerning(int value) {
  static constexpr int Closest = -200, Widest = 50, BeforeScaling = 1;
  const std::optional<TextItem> letter = kernedLetter();
  if (!letter) return false;
  const StoryWord arguments[] = {StoryWord(std::clamp(value, Closest, Widest)), BeforeScaling};
  const TextEditStep step;
  TextState& state = currentTextState();
  // The space behind a letter is its own, so the pair is kerned by its first one alone.
  state.editing = TextEditing::Selection;
  state.selectionStart = letter->first;
  state.selectionEnd = letter->end;
  const bool set = setRangeAttribute(state, StoryCode::LetterSpacing, arguments);
  state.editing = TextEditing::Caret;
  state.selectionStart = state.selectionEnd;
  return set;
}

bool KernCharacterPair(KernStep step) {
  const std::optional<int> before = pairKerning();
  return before && setPairKerning(*before + int(step));
}

}  // namespace fv
