// What stands around the pages on a printed sheet.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/graphics/surface.h"

namespace fv {

// What runs off the pages ends where the marks begin, or dark pictures would hide them.
void clipToMarks(Surface& surface, const RectF& pages);

// All round a rectangle of device pixels.
void DrawPrinterMarks(Surface& surface, const RectF& pages);       // where the sheet is to be cut
void DrawRegistrationMarks(Surface& surface, const RectF& pages);  // by which plates are laid over each other
void drawSheetText(Surface& surface, const RectF& pages, std::string_view text);

// A line of plain letters, to be drawn anywhere on the sheet.
class SheetLine {
 public:
  SheetLine(const Surface& surface, std::string_view text, double points);  // the height of its letters
  double width() const { return width_; }                                   // device pixels
  void draw(Surface& surface, PointF baseline) const;

 private:
  Font font_;
  std::u32string letters_;
  std::vector<double> advances_;
  double width_ = 0;
};

}  // namespace fv
