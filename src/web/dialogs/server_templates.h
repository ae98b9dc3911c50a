#pragma once

namespace fv {

// The wizard page with the categories of a server's templates: only where there is a connection to one.
void registerServerTemplates();

}  // namespace fv
