// The lines of a text object with their places, as drawing and the caret walk through them. What drawing keeps of a
// line between two paints goes along with it.
#pragma once

#include <deque>

#include "model/objects.h"

namespace fv {

// Lengths are twips.
struct FrameLine {
  std::int32_t x = 0;     // of the line's text, from the text's origin
  std::int32_t y = 0;     // of its baseline
  std::int32_t left = 0;  // the line reaches from x - left to x + right
  std::int32_t right = 0;
  std::int32_t ascent = 0;
  std::int32_t descent = 0;
  PartStore images;
};

struct FrameLineList {
  std::deque<FrameLine> lines;
  bool stale = false;
};

// The list of a text object; none before it was made.
FrameLineList* frameLines(const PageObject* text);
// From the lines that are known. Another list takes the place of a stale one only; images of lines that stay as they
// were stay too.
FrameLineList& CreateFrameLineList(PageObject* text);
FrameLine* GetFrameLine(const PageObject* text, int line);  // from 1; reports an internal error without it

}  // namespace fv
