#pragma once

namespace fv {

void registerFontsAndPictures();

}  // namespace fv
