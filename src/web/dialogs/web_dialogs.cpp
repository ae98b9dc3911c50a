#include "web/dialogs/web_dialogs.h"

#include "web/dialogs/site_properties.h"

namespace fv {

void registerWebDialogs() { registerSiteProperties(); }

}  // namespace fv
