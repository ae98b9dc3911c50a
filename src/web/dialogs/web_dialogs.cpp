#include "web/dialogs/web_dialogs.h"

namespace fv {

void registerWebDialogs() {}

}  // namespace fv
