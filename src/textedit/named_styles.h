// Named styles give lines, shapes and paragraphs their look, and are followed by them under their name.
#pragma once

#include <string>

#include "model/objects.h"

namespace fv {

// To the selection, in one undo step: of a text that is edited to the paragraphs that the selection touches, of a
// frame to all of its story. No name: it follows none any more and keeps its look. False when nothing changed.
bool ApplyNamedStyle(const std::string& name);

// Look and name, without an undo step. What single letters of a paragraph were given by hand stays.
void giveStyle(PageObject& object, const PageObject& style);

// All parts of the text's block get the format of another text, paragraph by paragraph.
void giveTextFormat(PageObject& text, const PageObject& from);

}  // namespace fv
