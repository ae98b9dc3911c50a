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

// What a text object shows where it is edited: at the caret, at the selection's first letter, else at its start.
TextAttributes shownAttributes(const PageObject* text);

// Serves the text rows of the model's attribute table: the object that is edited with its range, any other as a whole,
// and for none the prototype with the default attributes.
void registerTextAttributes();

}  // namespace fv
