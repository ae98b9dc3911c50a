// Fonts of texts as the device takes them, and how high their letters stand.
#pragma once

#include "platform/surface.h"
#include "text/text_state.h"

namespace fv {

// The font of a text with these attributes on a device with so many pixels to the twip. Small capitals have a font of
// their own.
struct TextFontWish {
  double pixelsPerTwip = 1;
  double angle = 0;  // degrees, beside the slant of the letters
  bool smallCapital = false;
};
Font SelectTextStateFont(const TextAttributes& attributes, const TextFontWish& wish);

struct FontHeights {
  std::int32_t ascent = 0;  // without the room above that fonts bring along
  std::int32_t descent = 0;
};
FontHeights FontAscentDescent(FontId font, int size);

}  // namespace fv
