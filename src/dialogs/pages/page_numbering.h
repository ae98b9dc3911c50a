// Page Numbering: how the pages are counted. Page Setup opens it, and applies the choice with its own.
#pragma once

#include <optional>

#include "textedit/layout/page_layout.h"

namespace fv {

struct PendingPageNumbering {
  std::optional<PageNumbering> chosen;
};
PendingPageNumbering& pendingPageNumbering();

void registerPageNumbering();

}  // namespace fv
