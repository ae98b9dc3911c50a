#include "dialogs/more_dialogs.h"

#include "dialogs/formatting/style_palette.h"
#include "dialogs/formatting/update_style.h"
#include "dialogs/objects/color_mapper.h"
#include "dialogs/objects/frame_defaults.h"
#include "dialogs/objects/object_defaults.h"
#include "dialogs/objects/picture_settings.h"
#include "dialogs/options/save_settings.h"
#include "dialogs/pages/clean_up.h"
#include "dialogs/pages/fonts_and_pictures.h"
#include "dialogs/pages/page_links.h"

namespace fv {

void registerMoreDialogs() {
  registerCleanUp();
  registerColorMapper();
  registerFontsAndPictures();
  registerFrameDefaults();
  registerObjectDefaults();
  registerPageLinks();
  registerPictureSettings();
  registerSaveSettings();
  registerStylePalette();
  registerUpdateStyle();
}

}  // namespace fv
