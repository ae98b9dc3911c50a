// The attributes that a story's codes hold, reached by their numbers, and those that new text begins with.
#pragma once

#include "text/text_state.h"

namespace fv {

struct DefaultText {
  TextAttributes attributes;
  TabTable tabs;
};
DefaultText& defaultText();

// Takes them from the publication's prototype; a font that is not there is replaced on wish.
void InitDefaultTextAttributes(bool replaceMissingFont);

// Serves the text rows of the model's attribute table: the object of the current state with its range, any other as a
// whole, and the default attributes for none.
void registerTextAttributes();

}  // namespace fv
