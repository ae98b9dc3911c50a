// Pictures whose files a print job does not find. Their places stay empty, and the user is told once, at its end.
#pragma once

#include "model/objects/objects.h"

namespace fv {

void noteMissingPicture(const PageObject& picture);
void tellMissingPictures();

}  // namespace fv
