#pragma once

namespace fv {

// Fonts, paragraphs and styles.
void registerFormattingDialogs();

}  // namespace fv
