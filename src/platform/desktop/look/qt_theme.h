// Between the theme and the toolkit: what the desktop wants, and the palette that all widgets get from it.
#pragma once

#include <QFont>
#include <QPalette>

#include "platform/desktop/look/theme.h"
#include "platform/graphics/pixels/qt_values.h"

namespace fv {

// The theme that fits this desktop. Light or dark by its window color; a palette of strong contrast is taken as it is.
Theme themeOfDesktop(const QPalette& palette, const QFont& interfaceFont);
// True when it differs from the one before.
bool setDesktopTheme(const Theme& theme);

inline QColor qtColor(Role role) { return toQt(theme()[role]); }
inline QFont qtFont(TypeUse use) { return qtFont(theme().font(use)); }

QPalette paletteOf(const Theme& theme);

void tellThemeWatches();
// Palette, font and looks of all widgets again from the theme that holds now.
void refreshControls();

}  // namespace fv
