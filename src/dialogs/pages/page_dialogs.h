#pragma once

namespace fv {

// Pages and the whole publication.
void registerPageDialogs();

}  // namespace fv
