// Files that are brought into the publication.
#pragma once

namespace fv {

void addImportCommands();

}  // namespace fv
