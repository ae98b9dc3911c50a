// Handles, frames and rubber bands. They lie over the page view and are gone when they are drawn a second time.
#pragma once

#include <array>
#include <vector>

#include "model/objects.h"
#include "platform/region.h"
#include "platform/surface.h"

namespace fv {

// Shapes of several colours that are drawn as one mark: what is added later covers what was there before, so that no
// pixel is drawn twice.
class MarkShape {
 public:
  void add(const Region& region, Color color);
  void addFrame(const Rect& rect, int width, Color color);
  void addHandle(Point middle, Color edge, Color inside);
  void draw(Surface& surface) const;
  Rect bounds() const;

 private:
  struct Part {
    Region region;
    Color color;
  };
  std::vector<Part> parts_;
};

// Middles of the handles in device pixels, by the keys of a keypad: 7 8 9, 4 6, 1 2 3. A line has two.
struct Handle {
  int key = 0;
  Point middle;
};
std::vector<Handle> selectionHandles(const PageObject& object);

// The marks of an object as it stands. Called a second time it takes them away.
void DrawObjectFrameMarks(PageObject* object);
void DrawPointHandle(Point document, bool filled);

enum class OutlineStyle { Solid = 100, Dotted = 101, Filled = 102 };
void DrawObjectBoxOutline(const PageObject* object, OutlineStyle style);
void DrawTransformedOutline(const PageObject* object);

// Lines of guides and drags, in device pixels. Dashes: a row of them as long as the gaps.
void DrawRubberBand(Surface& surface, Point from, Point to, Color color, bool longDashes);
void DrawDashedAxisLine(Surface& surface, bool horizontal, Point from, Point to, int dash, Color color);
void DrawDashedSegment(Surface& surface, Point from, Point to, int dash, Color color);

}  // namespace fv
