// The text that is written on a canvas, as a screen reader reads it, and which of the painted buttons keys would press.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "platform/desktop/windows/canvas.h"

namespace fv {

// Letters that look alike, in the words of the toolkit: "font-family:Arial;font-size:12pt;".
struct TextLook {
  int start = 0;  // up to the next one's
  std::string look;
};

// Places count letters.
struct CanvasText {
  std::uint64_t number = 0;  // another one: no change of this text, but a text of its own
  std::u16string letters;
  std::vector<int> lines;  // where each begins
  int caret = 0;
  int anchor = 0;                                     // the other end of the selection; without one the caret's place
  std::function<Rect(int letter)> letterAt;           // its area on the canvas
  std::function<void(int anchor, int caret)> select;  // none: nothing can be written now
  std::function<std::vector<TextLook>()> looks;       // none: all look alike
};

enum class TextUnit { Letter, Word, Sentence, Paragraph, Line, All };
struct TextSpan {
  int start = 0, end = 0;
  friend bool operator==(const TextSpan&, const TextSpan&) = default;
};
TextSpan unitAround(const CanvasText& text, int place, TextUnit unit);  // with the blanks behind it

// Asked only while somebody listens, who hears what has changed.
void setCanvasText(const Canvas& canvas, std::function<CanvasText()> text);
void tellCanvasText(const Canvas& canvas);

// Of those that it was given last; none: the canvas itself.
void focusCanvasPart(const Canvas& canvas, std::optional<std::size_t> part);
void renewCanvasParts(const Canvas& canvas);  // what has the focus next is read out though it had it before
bool hasScreenReader();                       // somebody listens

}  // namespace fv
