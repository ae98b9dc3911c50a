// Between the theme and the toolkit: what the desktop wants, and the palette that all widgets get from it.
#pragma once

#include <QPalette>

#include "platform/theme.h"

class QFont;

namespace fv {

// The theme that fits this desktop. Light or dark by its window color; a palette of strong contrast is taken as it is.
Theme themeOfDesktop(const QPalette& palette, const QFont& interfaceFont);
// True when it differs from the one before.
bool setDesktopTheme(const Theme& theme);

QPalette paletteOf(const Theme& theme);

void tellThemeWatches();
// Palette, font and looks of all widgets again from the theme that holds now.
void refreshControls();

}  // namespace fv
