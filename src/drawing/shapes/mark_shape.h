// A mark of several colors in which no pixel is drawn twice, so that drawing it again takes it away.
#pragma once

#include <vector>

#include "platform/graphics/surface.h"

namespace fv {

class MarkShape {
 public:
  // What comes later covers what is there.
  void add(const Rect& rect, Color color);
  void addFrame(const Rect& rect, int width, Color color);  // inside the rectangle
  // A square with a light halo, so that it is seen on any picture.
  void addHandle(Point middle, int size, Color edge, Color inside);

  void draw(Surface& surface) const;
  void clipOut(Surface& surface) const;  // other marks stay clear of it

 private:
  // Each edge lies some line widths beside a place. On a screen whose pixels are finer by a fraction, all lines are as
  // wide and meet only so.
  struct Mark {
    Rect places;
    Rect widths;
    Color color;
  };
  struct Part {
    Rect rect;
    Color color;
  };
  template <class Work>
  void onPixels(Surface& surface, Work work) const;
  static std::vector<Part> cutOut(const std::vector<Part>& parts);
  static void drawAsPicture(Surface& surface, const std::vector<Part>& parts);

  std::vector<Mark> marks_;
};

}  // namespace fv
