#pragma once

#include "model/pages/layout_records.h"

namespace fv {

// All that goes upright goes along: margins, columns and ruler guides.
void moveGuides(LayoutRecord& layout, int dx);

}  // namespace fv
