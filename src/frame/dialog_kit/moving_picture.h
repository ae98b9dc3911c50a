// Pictures that slide, grow, fade or play in a dialog. Whoever shows one paints it and starts the timer for its next
// frame; one that is out of sight needs none.
#pragma once

#include <cstddef>
#include <functional>
#include <optional>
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
  void bring(Image picture, PictureMove move, const MoveOptions& options = {});
  void play(const Picture& animation);

  // In the middle and never enlarged, over whatever is there. Without a picture it says so.
  void paint(Surface& surface, const Rect& area) const;
  // The next frame, at first the one that is there; milliseconds until it is over, 0: it has arrived.
  int advance();

 private:
  struct Move {
    PictureMove kind;
    MoveOptions options;
    int at = 0;  // pixels, or percent of a fade
    int pass = 1;
  };
  void begin(std::vector<PictureFrame> frames, int repeats);
  Rect area() const;
  int moveLength() const;
  bool hasArrived() const;
  void nextFrame();
  void moveOn();
  void beginPass();

  std::vector<PictureFrame> frames_;
  std::size_t frame_ = 0;
  int repeats_ = 1;  // 0 for ever
  std::optional<Move> move_;
  bool begun_ = false;
  mutable Rect painted_;  // where it was seen last; slides go as far as there is room
};

}  // namespace fv
