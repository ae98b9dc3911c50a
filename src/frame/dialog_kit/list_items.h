// Entries of lists that show what they mean: a swatch before a color, a font in its own letters, a line as a line.
#pragma once

#include <functional>

#include "model/colors/color_list.h"
#include "platform/desktop/dialogs/control.h"

namespace fv {

// Each fills the list or combo anew, with the number of what it shows behind every entry, and paints it.

void listColors(const Control& control, const ColorListSource& source, bool selectCurrent);

enum class FontsListed { Available, OfPrinters };
void listFonts(const Control& control, FontsListed which);  // numbers of faces

void listAlignments(const Control& control);

// Lines, patterns and corners: the sample fills the rectangle that it is given.
using StyleSample = std::function<void(Surface& surface, const Rect& rect, int style, Color color)>;
void showStyleSamples(const Control& control, StyleSample sample, Size size = {56, 14});

}  // namespace fv
