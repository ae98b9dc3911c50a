#include "model/hooks.h"

#include "model/objects/objects.h"
#include "shared/session.h"

namespace fv {

void SetModelHooks(ModelHooks hooks) { modelHooks() = std::move(hooks); }
ModelHooks& modelHooks() { return session().part<ModelHooks>(); }

}  // namespace fv
