#include "shared/bar_host.h"

#include "shared/session.h"

namespace fv {

BarHost& barHost() { return session().part<BarHost>(); }

}  // namespace fv
