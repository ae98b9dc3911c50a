#include "dialogs/more_dialogs.h"

#include "dialogs/clean_up.h"
#include "dialogs/color_mapper.h"
#include "dialogs/fonts_and_pictures.h"
#include "dialogs/frame_defaults.h"
#include "dialogs/object_defaults.h"
#include "dialogs/page_links.h"
#include "dialogs/picture_settings.h"
#include "dialogs/save_settings.h"
#include "dialogs/style_palette.h"
#include "dialogs/update_style.h"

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
