#include "dialogs/pages/page_dialogs.h"

#include "dialogs/pages/add_page.h"
#include "dialogs/pages/clean_up.h"
#include "dialogs/pages/fonts_and_pictures.h"
#include "dialogs/pages/page_links.h"
#include "dialogs/pages/page_notes.h"
#include "dialogs/pages/page_numbering.h"
#include "dialogs/pages/page_setup.h"
#include "dialogs/pages/pages.h"
#include "dialogs/pages/publication_properties.h"
#include "dialogs/pages/text_fields.h"

namespace fv {

void registerPageDialogs() {
  registerAddPage();
  registerCleanUp();
  registerFontsAndPictures();
  registerPageLinks();
  registerPageNotes();
  registerPageNumbering();
  registerPageSetup();
  registerPagesDialog();
  registerPublicationProperties();
  registerTextFieldDialogs();
}

}  // namespace fv
