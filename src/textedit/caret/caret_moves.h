// The keys that move the caret, extend the selection, and delete.
#pragma once

#include <optional>

#include "platform/desktop/windows/events.h"

namespace fv {

enum class CaretMove {
  Left,
  Right,
  WordLeft,
  WordRight,
  Up,
  Down,
  FirstLine,
  LastLine,
  LineStart,
  LineEnd,
  TextStart,
  TextEnd,
};
// Of an arrow key, Home, End, Page Up or Page Down; none for others.
std::optional<CaretMove> caretMoveOf(Key key, bool control);

// The selection may grow or shrink; else it ends, and the caret may go on in the next text of the story. It comes in
// sight, also where there is no further place.
enum class MoveWith { Caret, Selection };
void NavigateKey(CaretMove move, MoveWith with = MoveWith::Caret);

enum class DeleteKey { Backspace, Delete };
// The selection, or one step of the caret. False when nothing was there.
bool DeleteCharKey(DeleteKey key);
bool deleteWord(DeleteKey key);  // from the caret to where it begins or ends

// By how much the letters around the caret stand apart, or closer when it is negative; none where there are not two.
// It is held to its limits.
std::optional<int> pairKerning();
bool setPairKerning(int value);
enum class KernStep { Closer = -1, Apart = 1 };
bool KernCharacterPair(KernStep step);

}  // namespace fv
