#include "exchange/texts/rtf_rows.h"

#include <algorithm>
#include <cstdlib>

namespace fv {

void RtfRow::describe(RtfAction action, std::int32_t length) {
  static constexpr std::int32_t Farthest = 32000;
  length = std::clamp(length, -Farthest, Farthest);
  if (action == RtfAction::RowStart) {
    edges_.clear();
    gap_ = 0;
  } else if (action == RtfAction::CellGap || (action == RtfAction::RowLeft && gap_ == 0)) {
    gap_ = std::abs(length);
  } else if (action == RtfAction::CellEdge && edges_.size() < TabTable::MaxStops) {
    edges_.push_back(std::int16_t(length));
  }
}

void RtfRow::endCell(const RtfShape& shape) {
  if (cells_.size() < TabTable::MaxStops) cells_.push_back(shape.alignment);
  if (shape_) return;
  shape_ = shape;
  if (firstOnStop()) shape_->alignment = TextAlignment::Left;
}

void RtfRow::end() {
  shape_.reset();
  cells_.clear();
}

bool RtfRow::firstOnStop() const {
  return !cells_.empty() && !edges_.empty() &&
         (cells_.front() == TextAlignment::Right || cells_.front() == TextAlignment::Centered);
}

int RtfRow::tabs() const { return int(cells_.size()) + int(firstOnStop()); }

TabTable RtfRow::stops() const {
  TabTable tabs;
  tabs.interval = shape_ ? shape_->tabs.interval : tabs.interval;
  for (std::size_t i = firstOnStop() ? 0 : 1; i < std::min(cells_.size(), edges_.size()); ++i) {
    const int left = i > 0 ? edges_[i - 1] + gap_ : 0, right = edges_[i] - gap_;
    TabStop stop{std::int16_t(left)};
    if (cells_[i] == TextAlignment::Right) stop = {std::int16_t(right), TabKind::Right};
    if (cells_[i] == TextAlignment::Centered) stop = {std::int16_t((left + right) / 2), TabKind::Center};
    if (tabs.count == 0 || stop.position > tabs.stops[std::size_t(tabs.count - 1)].position)
      tabs.stops[std::size_t(tabs.count++)] = stop;
  }
  return tabs;
}

}  // namespace fv
