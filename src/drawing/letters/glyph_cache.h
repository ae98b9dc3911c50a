// The pictures of letters that are kept for the screen. The platform keeps them; here is how much memory they may take.
#pragma once

namespace fv {

// Forgets them all and reads the setting, when the program starts.
void ResetGlyphCache();

}  // namespace fv
