// What the model asks of the page view: its places, its pages and its painting.
#pragma once

#include "model/hooks.h"

namespace fv {

void connectPageView(ModelHooks& hooks);

}  // namespace fv
