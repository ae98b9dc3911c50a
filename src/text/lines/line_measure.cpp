#include "text/lines/line_measure.h"

#include <algorithm>

#include "model/objects/geometry.h"

namespace fv {

static constexpr std::int32_t GreatestMeasure = 32000;

// Of a line that its indents leave no room.
static std::int32_t PlaceNarrowLine(const TextAttributes& attributes, std::int32_t left, std::int32_t right) {
  const std::int32_t width = attributes.columnWidth;
  if (right < 0) return left < 0 ? 0 : std::max(width - LeastMeasure, 0);
  if (left < 0) return left;
  switch (TextAlignment(attributes.alignment)) {
    case TextAlignment::JustifiedLeft:
    case TextAlignment::Left:
      return std::clamp(left, 0, std::max(width - LeastMeasure, 0));
    case TextAlignment::JustifiedRight:
    case TextAlignment::Right:
      return std::max(width - right - LeastMeasure, 0);
    default:
      return std::max(left - (LeastMeasure - width + right + left) / 2, 0);
  }
}

std::optional<LineRoom> ComputeLineMeasure(const TextCursor& lineStart, bool opensParagraph, const FreeRun* run) {
  const TextAttributes& a = lineStart.attributes;
  const BulletFormat& bullet = a.bullet;
  const std::int32_t capital = lineStart.line.capitalWidth;
  const bool first = opensParagraph || capital > 0;  // lines beside a capital go on as the first one begins
  std::int32_t bulleted = bullet.kind & 3 ? bullet.allLinesIndent + (first ? bullet.firstLineIndent : 0) : 0;
  std::int32_t indent = first ? a.firstIndent + a.firstIndent2 : 0;
  const std::int32_t paragraph = a.leftIndent + a.leftIndent2;
  if (bullet.kind & 3 && first && bullet.firstLineIndent < 0) {  // moves the bullet out, and never onto the text
    indent = std::max(indent + bullet.firstLineIndent, std::min(-paragraph, 0));
    bulleted = bullet.allLinesIndent - std::min(indent, 0);
  }
  const std::int32_t before = capital + bulleted + indent;

  LineRoom room;
  std::int32_t left = std::max(paragraph + before, 0), right = a.rightIndent + a.rightIndent2;
  if (run) {
    const std::int32_t hanging = std::clamp(-(a.firstIndent + a.firstIndent2), 0, std::max(paragraph, 0));
    const std::int32_t besideObject = run->left + std::max(before + hanging, 0), own = left;
    const std::int32_t rightObject = a.columnWidth - run->right;
    room.narrowed = (run->left > 0 && besideObject > left) || rightObject > right;
    if (run->left > 0) left = std::max(left, besideObject);
    room.pushed = left - own;
    right = std::max(right, rightObject);
    if (a.columnWidth - left - right < LeastMeasure && room.narrowed) return std::nullopt;
  }
  room.measure = a.columnWidth - left - right;
  room.left = left;
  if (room.measure <= LeastMeasure) {
    room.measure = LeastMeasure;
    room.left = PlaceNarrowLine(a, left, right);
  }
  room.measure = std::min(room.measure, GreatestMeasure);
  room.capitalLeft = room.left - capital;
  room.bulletLeft = room.capitalLeft - bulleted;
  return room;
}

std::int32_t ParagraphFoot::clearance(std::int32_t lineLeading, std::int32_t ascent, std::int32_t space) const {
  if (leading <= lineLeading) return 0;
  return std::clamp(descent + ascent - lineLeading - std::max(space, 0), 0, leading - lineLeading);
}

// ---- Text that flows around others

WrapSearch::WrapSearch(const LinePlace& place, const Band& band) : place_(place), band_(band) { findRuns(); }

// False below the column.
bool WrapSearch::findRuns() {
  nextRun_ = 0;
  runs_.clear();
  const std::int64_t baseline = band_.baseline + movedDown_;
  const Rect& column = place_.column;
  if (baseline + band_.descent > column.bottom) return false;
  const Rect band{column.left, ClampCoord(baseline - band_.ascent), column.right, int(baseline + band_.descent)};
  runs_ = ComputeWrapLineCells(*place_.wrap, band);
  return true;
}

void WrapSearch::restart() {
  movedDown_ = 0;
  findRuns();
}

std::optional<FreeRun> WrapSearch::next() {
  while (nextRun_ == runs_.size()) {
    movedDown_ += band_.step;
    if (!findRuns()) return std::nullopt;
  }
  return runs_[nextRun_++];
}

}  // namespace fv
