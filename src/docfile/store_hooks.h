// What the model asks of the files: pages, working files, defaults and what belongs to one publication.
#pragma once

#include "model/hooks.h"

namespace fv {

// Keeps what hears of changes already.
void connectFileStore(ModelHooks& hooks);

}  // namespace fv
