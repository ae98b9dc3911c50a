#pragma once

namespace fv {

void registerPictureSettings();

}  // namespace fv
