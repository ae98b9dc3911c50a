// Designs of the Portfolio stand among the objects of the page shown, but are no part of any step.
#pragma once

namespace fv {

struct Publication;

// After another Portfolio was opened: steps leave its designs alone, as they did those of the former one.
void exchangeDesignsInSteps(Publication& publication);

}  // namespace fv
