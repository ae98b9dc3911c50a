// The room that a text takes on its page, from its lines.
#pragma once

#include "model/objects.h"

namespace fv {

// From the text's origin: the left side of its column and the baseline of its first line.
struct TextExtent {
  std::int64_t top = 0;
  std::int64_t bottom = 0;
  std::int64_t left = 0;
  std::int64_t right = 0;
};
TextExtent textExtent(PageObject* text);  // of the lines that are known

// Breaks the lines that are missing, and makes the object as large as they are, turned with its text.
void MeasureTextBlock(PageObject* text);
void SetTextObjectExtent(PageObject* text, const TextExtent& extent);
void OffsetTextObjectRects(PageObject* text, std::int64_t dx, std::int64_t dy);

}  // namespace fv
