// The columns of a text frame and the room around them.
#pragma once

#include "model/frames/frame_pages.h"

namespace fv {

struct TextFrameLayout {
  int width = 0;
  int height = 0;
  Standoffs room;
  int columns = 1;
  int gap = 0;
  bool ownBlinds = false;  // columns that begin or end at places of their own, and stay so
};
TextFrameLayout layoutOfFrame(const FramePage& frame);
// One undo step; the story is placed anew.
void layOutFrame(FramePageId id, const TextFrameLayout& wanted);
// After the frame got another border: columns that reached up to the old one do so again, and none lies below the line.
void keepColumnsWithinBorder(FramePageId id, int lineBefore);

}  // namespace fv
