// Pages visited to be printed or exported while the page view stands still; it comes back as it was.
#pragma once

#include "model/shown_page.h"
#include "model/view_words.h"

namespace fv {

class ViewAtRest {
 public:
  ViewAtRest();
  ~ViewAtRest();
  ViewAtRest(const ViewAtRest&) = delete;
  ViewAtRest& operator=(const ViewAtRest&) = delete;

 private:
  PageNumber page_;
  PageVisit visit_;
  MasterView view_;
  bool redraw_;
};

}  // namespace fv
