#include "web/dialogs/web_dialogs.h"

#include "web/dialogs/picture_properties.h"
#include "web/dialogs/publish_dialogs.h"
#include "web/dialogs/publish_site.h"
#include "web/dialogs/server_templates.h"
#include "web/dialogs/site_properties.h"
#include "web/links/hyperlink_manager.h"
#include "web/links/hyperlinks_dialog.h"

namespace fv {

void registerWebDialogs() {
  registerHyperlinksDialog();
  registerHyperlinkManager();
  registerPictureProperties();
  registerPublishDialogs();
  addPublishCommands();
  registerServerTemplates();
  registerSiteProperties();
}

}  // namespace fv
