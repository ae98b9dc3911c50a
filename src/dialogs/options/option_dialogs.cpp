#include "dialogs/options/option_dialogs.h"

#include "dialogs/options/ease_options.h"
#include "dialogs/options/general_options.h"
#include "dialogs/options/internet_options.h"
#include "dialogs/options/layout_options.h"
#include "dialogs/options/picture_options.h"
#include "dialogs/options/save_settings.h"

namespace fv {

void registerOptionDialogs() {
  registerEaseOptions();
  registerGeneralOptions();
  registerInternetOptions();
  registerLayoutOptions();
  registerPictureOptions();
  registerSaveSettings();
}

}  // namespace fv
