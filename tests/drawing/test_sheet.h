// A page drawn without a window: into a picture, or through PostScript and an interpreter of it.
#pragma once

#include "drawing/object_drawers.h"
#include "model/test_publication.h"
#include "platform/graphics/image_surface.h"

namespace fv {

struct Sheet {
  explicit Sheet(Size size, double dotsPerInch = 96) : image(size.width, size.height, 32) {
    image.fill(White);
    surface = makeImageSurface(image, {.dotsPerInch = dotsPerInch, .touched = {}});
    mapping.setDotsPerInch(dotsPerInch, dotsPerInch);
  }
  DrawContext context() { return {*surface, mapping, DrawTarget::Screen, {}, nullptr}; }
  void draw(PageObject* object) { drawObject(context(), *object); }

  bool dark(int x, int y) const { return image.color(x, y).green < 128; }
  // From a pixel to another along a row or column: how long it is dark, light, dark ...
  std::vector<int> runs(Point from, Point to) const {
    std::vector<int> lengths{0};
    bool now = true;
    const int steps = std::max(to.x - from.x, to.y - from.y);
    for (int i = 0; i < steps; ++i) {
      const bool here = dark(from.x + (to.x > from.x ? i : 0), from.y + (to.y > from.y ? i : 0));
      if (here != now) lengths.push_back(0);
      now = here;
      ++lengths.back();
    }
    return lengths;
  }

  Image image;
  std::unique_ptr<Surface> surface;
  ViewMapping mapping;
};

}  // namespace fv
