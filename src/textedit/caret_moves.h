// The keys that move the caret, extend the selection, and delete.
#pragma once

#include "platform/events.h"

namespace fv {

enum class CaretMove {
  Left,
  Right,
  Up,
  Down,
  WordLeft,
  WordRight,
  LineStart,
  LineEnd,
  TextStart,
  TextEnd,
  FirstLine,
  LastLine
};
// Of an arrow key, Home, End, Page Up or Page Down; none for others.
std::optional<CaretMove> caretMoveOf(Key key, bool control);

// False when there is no further place. With `extend` the selection grows or shrinks.
bool NavigateKey(CaretMove move, bool extend);

enum class DeleteKey { Backspace, Delete };
// The selection, or one step of the caret. False when nothing was there.
bool DeleteCharKey(DeleteKey key);

// The two letters around the caret move closer or apart; a value of its own is asked for.
enum class PairKerning { Closer, Apart, Ask };
bool KernCharacterPair(PairKerning change);

}  // namespace fv
