// Where a line of text in a metafile stands on the surface, and with which letters.
#pragma once

#include "platform/graphics/metafiles/metafile_canvas.h"

namespace fv {

struct PlacedText {
  Font font;
  std::u32string characters;
  std::vector<double> advances;
  double length = 0;    // of all advances
  PointF start;         // of the baseline
  PointF along, below;  // one unit in the line's direction, and away from its top
  double ascent = 0, descent = 0;
  PointF next;  // for text that goes on from there

  Path band(double top, double bottom) const;  // over the whole length, from the baseline
};

// None when its letters would be too flat or too large to be drawn.
std::optional<PlacedText> placeText(const LogicalText& text, const MetafileCanvas::State& state,
                                    const Matrix& toSurface, double pixel);

}  // namespace fv
