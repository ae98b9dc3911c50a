// The shape of a single letter at the size of the device, for effects that text drawing itself does not offer.
#pragma once

#include <optional>

#include "platform/graphics/fonts/font_face.h"
#include "platform/graphics/types.h"

namespace fv {

// Device pixels from the letter's origin on the baseline, y upwards.
struct GlyphOutline {
  Path path;       // closed contours of lines and quadratic arcs: Move, Line, Quad and Close
  Point corner;    // top left of the smallest box of whole pixels around the path
  Size size;       // of that box; nothing for a blank
  double advance;  // to the next letter, along the turned baseline
};

// The matrix turns and slants the letter, whose em is emPixels high before; its dx and dy are not used. None when the
// font file is unreadable. A character that the face lacks shows the face's own sign for that.
std::optional<GlyphOutline> glyphOutline(const FontFace& face, char32_t character, double emPixels,
                                         const Matrix& matrix = {});

}  // namespace fv
