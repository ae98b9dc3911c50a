// Align Items: the selected objects in line with each other or with the page, or one behind the other.
#pragma once

namespace fv {

void registerAlignItems();

}  // namespace fv
