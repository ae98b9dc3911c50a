// "All" or "Pages" from one to another, as wizards ask for the pages that they go through.
#pragma once

#include <optional>

#include "model/types.h"
#include "platform/desktop/dialogs/dialog.h"

namespace fv {

struct PageRange {
  PageNumber first, last;
  friend bool operator==(const PageRange&, const PageRange&) = default;
};

struct PageRangeItem {
  enum : int { FromLabel = 21, ToLabel = 22, All = 201, Listed = 202, From = 211, To = 212 };
};

void openPageRange(const Dialog& page);                 // both fields begin with the page shown
void enablePageRange(const Dialog& page);               // the fields count only for "Pages"
std::optional<PageRange> readPageRange(const Dialog&);  // none: the user was told what is wrong

}  // namespace fv
