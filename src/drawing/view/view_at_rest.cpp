#include "drawing/view/view_at_rest.h"

#include "drawing/view/view_area.h"
#include "model/pages/page_visits.h"

namespace fv {

ViewAtRest::ViewAtRest()
    : page_(shownPage().number),
      visit_(shownPage().visit),
      view_(viewWords().masterView),
      redraw_(SetRedrawState(false)) {
  viewWords().masterView = MasterView::Page;
}

ViewAtRest::~ViewAtRest() {
  if (shownPage().number != page_) GoToObject(page_, VisitMode::Printing);
  shownPage().visit = visit_;
  viewWords().masterView = view_;
  SetRedrawState(redraw_);
  RefreshPageView(ViewRefresh::Later);
}

}  // namespace fv
