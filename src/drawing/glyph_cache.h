// The pictures of letters that are kept for the screen. The platform keeps them; here is how much memory they may take.
#pragma once

namespace fv {

// Forgets them all and reads the setting: at the start and at the end of the program.
void ResetGlyphCache();

}  // namespace fv
