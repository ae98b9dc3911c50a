// A line of plain letters, measured in its font.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/graphics/surface.h"

namespace fv {

class LetterLine {
 public:
  LetterLine(std::string_view text, const Font& font);
  double width() const { return width_; }  // in the units of the font's size
  void draw(Surface& surface, PointF baseline, Color color = Black) const;

 private:
  Font font_;
  std::u32string letters_;
  std::vector<double> advances_;
  double width_ = 0;
};

}  // namespace fv
