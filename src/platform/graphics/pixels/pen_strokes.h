// Where a pen's line runs and which area it covers; the same for pictures, PostScript and PDF.
#pragma once

#include <vector>

#include "platform/graphics/surface.h"

namespace fv {

// Width in device pixels; no line is thinner than one.
inline double penWidth(const Pen& pen) { return pen.width > 1 ? pen.width : 1; }

// The middle of the line along an outline of device pixels: half a pixel right and down where the width is odd.
Path penCentre(const Path& outline, const Pen& pen);

// Lengths of dashes and gaps by turns, in device pixels; none for a solid line.
std::vector<double> penDashes(const Pen& pen, double dotsPerInch);

// The area that the line covers, to be filled by the winding rule.
Path penArea(const Path& outline, const Pen& pen, double dotsPerInch);

}  // namespace fv
