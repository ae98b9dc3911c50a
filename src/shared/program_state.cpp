#include "shared/program_state.h"

#include "shared/session.h"

namespace fv {

ProgramState& programState() { return session().part<ProgramState>(); }

}  // namespace fv
