// Units, grid, and what is shown and locked on the page, as a page of the Preferences.
#pragma once

namespace fv {

void registerLayoutOptions();

}  // namespace fv
