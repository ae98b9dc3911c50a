// What lies above what.
#pragma once

#include "model/objects/objects.h"

namespace fv {

enum class StackEnd { Back = 3, Front = 6 };
enum class StackStep { Backward = 0, Forward = 1 };

// The selected object, with its undo step. False when nothing changed.
bool restackSelection(StackEnd end);
bool restackSelection(StackStep step);

// Any object with all that belongs to it.
bool MoveObjectInStack(PageObject* object, StackEnd end);
bool ShiftObjectInStack(PageObject* object, StackStep step);

}  // namespace fv
