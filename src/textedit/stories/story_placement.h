// All text of the publication placed anew, when something has changed on which every line depends.
#pragma once

namespace fv {

void ReprocessAllText();

}  // namespace fv
