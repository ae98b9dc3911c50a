// The one caret of the program: it inverts the marks of its canvas and blinks.
#pragma once

#include <optional>

#include "platform/desktop/windows/canvas.h"
#include "platform/graphics/image.h"
#include "platform/graphics/types.h"

namespace fv {

// A new caret takes the place of the old one. It is hidden until it is shown. Without a color it is black, and white on
// what is dark.
void createCaret(const Canvas& canvas, Size size, std::optional<Color> color = {});
void createCaret(const Canvas& canvas, const Image& shape);  // of 1 bit; white pixels invert
void destroyCaret();

Canvas caretOwner();
void moveCaret(Point topLeft);
Point caretPosition();
Rect caretArea();  // what it covers

// Counted: each hiding needs its showing. True when the caret can be seen afterwards.
bool showCaret();
bool hideCaret();

// Half a period in milliseconds; 0 stops the blinking.
void setCaretBlinkTime(int milliseconds);

}  // namespace fv
