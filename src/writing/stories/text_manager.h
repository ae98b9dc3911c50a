// All text of the publication in two lists, to be shown or edited.
#pragma once

namespace fv {

void registerTextManager();

}  // namespace fv
