#pragma once

#include "model/pages/layout_records.h"

namespace fv {

// Margins, columns and ruler guides.
void moveGuides(LayoutRecord& layout, int dx, int dy = 0);

}  // namespace fv
