// What is misspelt, one word after the other.
#pragma once

namespace fv {

void registerSpellingDialog();

}  // namespace fv
