#include "drawing/print_state.h"

#include <utility>

#include "shared/session.h"

namespace fv {

PrintState& printState() { return session().part<PrintState>(); }

PlainPrinting::PlainPrinting() : before_(std::exchange(printState(), PrintState())) {
  printState().printer = before_.printer;
}
PlainPrinting::~PlainPrinting() { printState() = before_; }

}  // namespace fv
