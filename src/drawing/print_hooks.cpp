#include "drawing/print_hooks.h"

#include "shared/session.h"

namespace fv {

PrintHooks& printHooks() { return session().part<PrintHooks>(); }

}  // namespace fv
