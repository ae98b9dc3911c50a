// The page on which toolbars are shown, renamed, deleted and made, and its two small dialogs.
#pragma once

namespace fv {

void registerToolbarDialogs();

}  // namespace fv
