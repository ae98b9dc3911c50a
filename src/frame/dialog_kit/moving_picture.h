// Pictures that slide, grow, fade or play in a dialog. Whoever shows one paints it and starts the timer for its next frame.
#pragma once

#include <functional>
#include <vector>

#include "platform/graphics/image.h"
#include "platform/graphics/imaging.h"
#include "platform/graphics/surface.h"

namespace fv {

enum class PictureMove { Up, Down, Left, Right, GrowingBox, ShrinkingBox, Fade };

struct MoveOptions {
  Image background;
  int step = 1, interval = 50, firstInterval = 0, passes = 1;  // pixels, or percent of a fade; milliseconds
  bool endless = false, turns = false;                         // each pass the other way
  bool fromOutside = false, leaves = false;                    // a slide begins, ends out of sight
  bool uncovers = false;                                       // stays in place and is seen from one edge on
  std::function<Image()> next;                                 // boxes grow and shrink in turn, each with another one
};

class MovingPicture {
 public:
  void show(Image picture);
  void cycle(std::vector<Image> pictures, int milliseconds);
  void bring(Image picture, PictureMove move, const MoveOptions& options = {});
  void play(const Picture& animation);
  void paint(Surface& surface, const Rect& area) const;
  int advance();  // the next frame; milliseconds until it is over, 0: it has arrived
};

}  // namespace fv
