// The notes on a page: a click opens one, a drag moves it.
#pragma once

#include <optional>

#include "model/types.h"

namespace fv {

// Its place among the notes of the page shown; the uppermost one.
std::optional<int> pageHintAt(Point document);

// Of the note under the pointer. False: there is none.
bool startPageHintDrag();

}  // namespace fv
