// The Paper Designs Wizard shows a pre-printed paper behind the pages.
#pragma once

namespace fv {

void registerPaperWizard();

}  // namespace fv
