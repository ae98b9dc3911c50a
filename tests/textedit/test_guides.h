// Two pages of A4 with margins and columns in a page view, for guides, grid and snapping.
#pragma once

#include "drawing/test_view.h"
#include "textedit/guides/guide_layouts.h"

namespace fv {

class GuideTest : public PageViewTest {
 protected:
  static constexpr Rect Margins{-4500, -7000, 4500, 7000};

  GuideTest() {
    viewWords().preferences |=
        Preferences::PageGuides | Preferences::Frames | Preferences::SnapToGuides | Preferences::SnapToObjects;
    viewWords().interfaceWord &= ~InterfaceOptions::GridDots;
    SetGridSpacing(120, 120);
    SetGridBlock(0, 0, 1440, 12, 1440, 12);
    SetMarginBox(Margins.left, Margins.top, Margins.right, Margins.bottom);
    ColumnSettings columns{.count = 2, .gutter = 400};
    LayOutEqualColumns(&columns, false);
    SetZoom(25, {0, 0});
  }

  // Two columns with room of 100 around them.
  FramePageId frame(const Rect& rect) {
    frameDefaults() = {.margins = {100, 100, 100, 100}, .columns = 2, .gap = 200};
    return framePage(CreateFramePage(nullptr, rect))->id;
  }
  LayoutRecord& record() { return pages.page().layout; }
};

}  // namespace fv
