// A publication of A4 pages in a page view that paints itself. Objects are embedded ones whose drawing is told by the
// test, so that what is drawn, when and where can be read.
#pragma once

#include "drawing/pages/page_objects.h"
#include "drawing/pages/page_paper.h"
#include "drawing/picture_hooks.h"
#include "drawing/view/spread_layout.h"
#include "drawing/view/view_area.h"
#include "drawing/view/view_marks.h"
#include "drawing/view/view_zoom.h"
#include "drawing/view_hooks.h"
#include "model/doors.h"
#include "model/test_publication.h"
#include "platform/testing/test_application.h"
#include "shared/program_state.h"

namespace fv {

struct TestPages : TestPublication {
  TestPages() : TestPublication(connected()) {
    PageTable& pages = publication().pages;
    pages.pageWidth = 11906;
    pages.pageHeight = 16838;
    const ListDefaults defaults = GetListDefaults(nullptr);
    SetListDefaults(&page(), nullptr, &defaults.topLeft, &defaults.bottomRight);
  }

  static ModelHooks connected() {
    ModelHooks hooks;
    connectPageView(hooks);
    return hooks;
  }
  void addPages(int count) {
    while (publication().pages.pageCount() < count) addPage();
  }
  void showTwoPages() { publication().flags |= PublicationFlags::FacingPages; }
};

class PageViewTest : public testing::Test, protected TestApplication {
 protected:
  explicit PageViewTest(Size size = {800, 600}) : window(openWindow(size)) {
    view = Canvas::create(window.content(), {0, 0, size.width, size.height}, {});
    view.setHandlers({.paint = [this](const PaintRequest& request) { paint(request); },
                      .key =
                          [this](const KeyEvent&) {
                            if (onKey) onKey();
                            return true;
                          }});
    programState().pageView = view;
    viewWords().preferences &= ~Preferences::ScrollBars;
    viewArea().currentZoomCommand = 5409;
    viewAreaChanged();
    view.show(true);
    SetDrawingHooks({.drawEmbedded = [this](const DrawContext& context, PageObject& object) {
      drawn.push_back(object.id.value);
      const std::uint8_t shade = std::uint8_t(40 * object.id.value);
      context.surface.fillRect(context.mapping.deviceRect(object.bounds), Brush::solid(Color{shade, 0, 200, 160}));
      if (duringDraw) duringDraw();
      return true;
    }});
  }

  void paint(const PaintRequest& request) {
    ++paints;
    const DrawContext context = currentDrawContext();
    DrawPasteboard(context, view.area());
    const SpreadPages spread = GetCurrentSpreadPages();
    for (PageNumber page = spread.first; page <= spread.last; ++page) DrawPagePaper(context, GetPageObjects(page));
    if (request.whole) {
      DrawPageLists(context, request.region);
    } else {
      PaintPause pause;
      InvalidateView(DrawPageLists(context, request.region, [&] { return pause(); }));
    }
    paintMarks(request.region);
  }

  PageObject* object(const Rect& rect) { return pages.add(ObjectKindCode::Ole, rect); }

  TestPages pages;
  Window window;
  Canvas view;
  std::vector<int> drawn;  // numbers of the objects, in their order
  std::function<void()> duringDraw;
  std::function<void()> onKey;
  int paints = 0;
};

}  // namespace fv
