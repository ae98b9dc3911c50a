#pragma once

namespace fv {

// Those that change more than one object: styles, defaults, pictures, settings.
void registerMoreDialogs();

}  // namespace fv
