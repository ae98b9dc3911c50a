// The look of one object for another: each attribute that both have.
#pragma once

#include "model/objects/objects.h"

namespace fv {

void giveFormat(const PageObject& scratch, PageObject& object);

}  // namespace fv
