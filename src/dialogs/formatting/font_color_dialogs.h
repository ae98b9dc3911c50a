// The dialog for the look of letters: font, style, size, width, color and effects of the selected text.
#pragma once

namespace fv {

void addFontCommands();

}  // namespace fv
