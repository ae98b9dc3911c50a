// What moves on the rulers: the extent of the selection and the place of the pointer.
#pragma once

#include <optional>

#include "drawing/ruler_scale.h"

namespace fv {

struct RulerMarks {
  std::optional<Rect> band;  // document units
  Point pointer;             // device pixels of the page view
};

// The band of a document rectangle on a ruler, in its pixels.
Rect GetRulerSelectionRect(RulerAxis axis, const Rect& ruler, const Rect& document);

enum class RulerUpdate { Hide = 1, Selection = 2, Tracking = 4 };
void UpdateRulers(RulerUpdate what);
void DrawRulerPointerMarks(Point pointer);

// The whole ruler: scale, band and pointer.
void PaintRuler(RulerAxis axis);

Rect GetRulerOriginBox();

}  // namespace fv
