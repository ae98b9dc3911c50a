// Texts have no codes for what they share with the publication's default text. So that they keep their look when that
// changes, they get these codes first.
#pragma once

#include <functional>

namespace fv {

// The change is one of the prototypes, which the undo step keeps.
void changeDefaultText(const std::function<void()>& change);

}  // namespace fv
