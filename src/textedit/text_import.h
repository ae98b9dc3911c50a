// A text file comes onto the pages as a chain of text objects.
#pragma once

#include <functional>

#include "model/frame_pages.h"
#include "model/objects.h"

namespace fv {

// Reads the source part by part. Each call fills a new text object.
struct TextSource {
  enum class Part { Last, More, Nothing, Failed };
  std::function<Part(PageObject& text)> read;
  std::function<int()> percent;  // that was read
  bool tooLarge = false;         // set by the source when it stopped before its end
};

// Into a frame page, behind what it holds; without one as free text at a point. The first text object, none when
// nothing was read. One undo step; the user can end it early.
PageObject* importText(TextSource& source, FramePageId frame, Point freeCorner);

}  // namespace fv
