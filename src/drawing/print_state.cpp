#include "drawing/print_state.h"

#include "shared/session.h"

namespace fv {

PrintState& printState() { return session().part<PrintState>(); }

}  // namespace fv
