#include "drawing/page_marks.h"

#include "model/view_words.h"

namespace fv {

static Color colorOf(GuideKind kind) {
  switch (kind) {
    case GuideKind::Margins:
      return pageMarks.margins;
    case GuideKind::HorizontalRuler:
    case GuideKind::VerticalRuler:
    case GuideKind::ZeroPoint:
    case GuideKind::RulerGuidesSwitch:
      return pageMarks.rulerGuides;
    case GuideKind::GridSwitch:
      return pageMarks.gridDots;
    default:
      return pageMarks.columns;
  }
}

Color PageViewColor(GuideKind kind) {
  const Color color = colorOf(kind);
  return viewWords().masterView == MasterView::Page ? color : color.withAlpha(color.alpha / 2);
}

}  // namespace fv
