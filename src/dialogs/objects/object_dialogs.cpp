#include "dialogs/objects/object_dialogs.h"

#include "dialogs/objects/align_items.h"
#include "dialogs/objects/color_mapper.h"
#include "dialogs/objects/edit_colors.h"
#include "dialogs/objects/frame_defaults.h"
#include "dialogs/objects/frame_setup.h"
#include "dialogs/objects/line_and_fill.h"
#include "dialogs/objects/object_defaults.h"
#include "dialogs/objects/picture_settings.h"
#include "dialogs/objects/wrap_settings.h"

namespace fv {

void registerObjectDialogs() {
  registerAlignItems();
  registerColorMapper();
  addColorCommands();
  registerFrameDefaults();
  registerFrameSetup();
  registerLineAndFill();
  registerObjectDefaults();
  registerPictureSettings();
  registerWrapSettings();
}

}  // namespace fv
