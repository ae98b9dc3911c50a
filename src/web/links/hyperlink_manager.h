// All links of the publication in a list, to be shown, changed and removed.
#pragma once

namespace fv {

void registerHyperlinkManager();

}  // namespace fv
