// The one caret of the program: it inverts the marks of its canvas and blinks.
#pragma once

#include "platform/canvas.h"
#include "platform/image.h"
#include "platform/types.h"

namespace fv {

// A new caret takes the place of the old one. It is hidden until it is shown.
void createCaret(const Canvas& canvas, Size size);
void createCaret(const Canvas& canvas, const Image& shape);  // of 1 bit; white pixels invert
void destroyCaret();

Canvas caretOwner();
void moveCaret(Point topLeft);
Point caretPosition();

// Counted: each hiding needs its showing. True when the caret can be seen afterwards.
bool showCaret();
bool hideCaret();

// Off while its canvas paints or moves its pictures, which takes marks away without asking who drew them.
class CaretPause {
 public:
  explicit CaretPause(bool pause) : paused_(pause) {
    if (paused_) hideCaret();
  }
  ~CaretPause() {
    if (paused_) showCaret();
  }
  CaretPause(const CaretPause&) = delete;
  CaretPause& operator=(const CaretPause&) = delete;

 private:
  bool paused_;
};

// Half a period in milliseconds; 0 stops the blinking.
void setCaretBlinkTime(int milliseconds);

}  // namespace fv
