// Lines of some width as areas to be filled: one band, two with a gap between them, or dashes. Lengths are device
// pixels.
#pragma once

#include <array>

#include "model/types.h"

namespace fv {

enum class LineForm { Plain, Dashed, Double };

struct LineKind {
  LineForm form = LineForm::Plain;
  // Dash and gap in document units, or the shares of outer line, gap and inner line.
  std::array<int, 3> values{};
};

inline constexpr int LineKindCount = 11;
const LineKind& lineKindOf(int number);  // plain for a number without a kind

// Dashes stretched so that a line of that length begins and ends with one.
struct DashRun {
  int first = 0;
  int dash = 0;
  int gap = 0;
  int count = 0;
  friend bool operator==(const DashRun&, const DashRun&) = default;
};
DashRun FitDashPattern(int dash, int gap, int length);

struct DoubleLine {
  int outer = 0;
  int inner = 0;
  friend bool operator==(const DoubleLine&, const DoubleLine&) = default;
};
// Each part and the gap get a pixel at least, from a thickness of 3 on.
DoubleLine SplitDoubleLine(const LineKind& kind, int thickness);

// A line with more is far larger than any page, and is drawn whole.
inline constexpr int MostDashes = 100'000;

// In document units, so that a line has as many dashes on paper as at every zoom.
struct DashLengths {
  int dash = 0;  // 0: no dashes
  int gap = 0;
  double scale = 1;  // device pixels of a unit
};

DashLengths dashesOf(const LineKind& kind, double scale);

// A strip along the way from one point to the other, between two distances to its right, in dashes if wanted. All
// strips run round the same way, so that those of one line can be filled together by the winding rule.
void addStrip(Path& path, PointF from, PointF to, double near, double far, DashLengths dashes = {});

}  // namespace fv
