// What the files do when a publication opens and closes.
#pragma once

#include "model/shown_page.h"

namespace fv {

struct ShownPage;
enum class ModelEvent;

void followEvent(ShownPage& shown, ModelEvent event);

}  // namespace fv
