// The questions before the layout checker begins.
#pragma once

#include <optional>

#include "writing/layout_check/layout_request.h"

namespace fv {

std::optional<LayoutRequest> askWhatToCheck();  // none: the user cancelled
void registerLayoutWizard();

}  // namespace fv
