#include "dialogs/start/start_dialogs.h"

#include "dialogs/start/demo_tours.h"
#include "dialogs/start/hints_and_tips.h"
#include "dialogs/start/set_up.h"
#include "dialogs/start/start_up.h"
#include "dialogs/start/template_pages.h"

namespace fv {

void registerStartDialogs() {
  registerDemoTours();
  registerHintsAndTips();
  registerSetUp();
  registerStartUp();
  registerTemplatePages();
}

}  // namespace fv
