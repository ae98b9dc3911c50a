// How pictures are kept and shown, as a page of the Preferences.
#pragma once

namespace fv {

void registerPictureOptions();

}  // namespace fv
