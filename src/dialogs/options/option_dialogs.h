#pragma once

namespace fv {

// The pages of the Preferences, and what is kept of them.
void registerOptionDialogs();

}  // namespace fv
