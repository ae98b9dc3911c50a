#include "text/lines/frame_lines.h"

#include "model/objects/geometry.h"
#include "text/lines/line_records.h"

namespace fv {

std::vector<FrameLine> frameLines(const PageObject* text) {
  std::vector<FrameLine> lines;
  std::int32_t baseline = 0;
  for (const LineRecord& line : textLines(text).lines) {
    if (!lines.empty()) baseline = ClampCoord(std::int64_t(baseline) + line.advance());
    const auto [left, right] = line.textEnds();
    lines.push_back({left, right, baseline, line.ascent, line.descent});
  }
  return lines;
}

}  // namespace fv
