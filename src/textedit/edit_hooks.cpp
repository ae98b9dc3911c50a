#include "textedit/edit_hooks.h"

#include "shared/session.h"

namespace fv {

EditHooks& editHooks() { return session().part<EditHooks>(); }
EditPartners& editPartners() { return session().part<EditPartners>(); }

}  // namespace fv
