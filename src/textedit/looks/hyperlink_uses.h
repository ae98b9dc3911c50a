// Which page each link of the publication stands on.
#pragma once

namespace fv {

void UpdateHyperlinkSourcePages();

}  // namespace fv
