// How letters are painted: in one color, with a pattern, or as outlines.
#pragma once

#include "drawing/object_drawers.h"
#include "text/stories/text_state.h"

namespace fv {

struct LetterPaint {
  Brush fill;
  Pen outline = Pen::none();
  Brush bars;  // lines under the letters and through them

  bool plain() const { return fill.style == BrushStyle::Solid && outline.style == PenStyle::None; }
  bool empty() const { return fill.style == BrushStyle::None && outline.style == PenStyle::None; }
};

// Of letters with these attributes in that text object.
LetterPaint SelectCharacterColors(const DrawContext& context, const PageObject& text, const TextAttributes& attributes);

// On pages for the Web links show by their color and a line under them.
bool showsAsHyperlink(const PageObject& text, const TextAttributes& attributes);

}  // namespace fv
