// How letters can look on a Web page, and texts that are brought to it.
#pragma once

#include <string>
#include <vector>

#include "model/objects/objects.h"
#include "text/stories/story_codes.h"

namespace fv {

enum class WebLook { Kept, Lost, FontLost };  // the last also when more is lost
WebLook webLookOf(PageObject& text);

std::vector<std::string> webFonts();  // that nearly every reader has, as far as texts can have them here

// What browsers cannot show becomes what comes next to it; the font is for letters whose own they may lack. The undo
// step is the caller's.
void applyWebTextDefaults(PageObject& text, FontId font);

}  // namespace fv
