// What is asked before a picture or a text is imported: its source, its type, and how it comes in.
#pragma once

namespace fv {

void registerImportWizards();

}  // namespace fv
