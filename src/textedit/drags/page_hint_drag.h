// The notes on a page: a click opens one, a drag moves it.
#pragma once

#include <optional>
#include <vector>

#include "model/objects/object_lists.h"

namespace fv {

enum class StringId : int;

// Its place among the notes of the page shown; the uppermost one.
std::optional<int> pageHintAt(Point document);

// Of the note under the pointer. False: there is none.
bool startPageHintDrag();
// A new one goes with the pointer to its place; given up, it is where it stands already.
void startPlacingPageHint(PostItEntry hint);

// The notes of the page shown become these, as one undo step.
void changePageHints(StringId step, std::vector<PostItEntry> hints);

}  // namespace fv
