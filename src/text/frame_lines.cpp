#include "text/frame_lines.h"

#include <algorithm>

#include "model/geometry.h"
#include "shared/error_codes.h"
#include "shared/error_reporter.h"
#include "text/line_records.h"

namespace fv {

std::vector<FrameLine> frameLines(PageObject* text) {
  std::vector<FrameLine> lines;
  std::int32_t baseline = 0;
  for (const LineRecord& line : textLines(text).lines) {
    if (!lines.empty()) baseline = ClampCoord(std::int64_t(baseline) + line.advance());
    const auto [left, right] = line.textEnds();
    lines.push_back({left, right, baseline, line.ascent, line.descent});
  }
  return lines;
}

std::optional<FrameLine> GetFrameLine(PageObject* text, int line) {
  if (!text || !text->isText()) {
    ReportInternalError(ErrorCode::GetFrameLine2529);
    return std::nullopt;
  }
  const std::vector<FrameLine> lines = frameLines(text);
  if (lines.empty()) {
    ReportInternalError(ErrorCode::GetFrameLine2530);
  } else if (line < 1 || line > int(lines.size())) {
    ReportInternalError(ErrorCode::GetFrameLine2531);
  } else {
    return lines[std::size_t(line) - 1];
  }
  return std::nullopt;
}

}  // namespace fv
