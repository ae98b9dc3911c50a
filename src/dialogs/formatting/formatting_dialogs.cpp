#include "dialogs/formatting/formatting_dialogs.h"

#include "dialogs/formatting/bullets.h"
#include "dialogs/formatting/custom_kern.h"
#include "dialogs/formatting/dropped_capitals.h"
#include "dialogs/formatting/font_color_dialogs.h"
#include "dialogs/formatting/paragraph_lines.h"
#include "dialogs/formatting/paragraph_spacing.h"
#include "dialogs/formatting/style_palette.h"
#include "dialogs/formatting/tabs_and_indents.h"
#include "dialogs/formatting/update_style.h"

namespace fv {

void registerFormattingDialogs() {
  registerBullets();
  registerCustomKern();
  registerDroppedCapitals();
  addFontCommands();
  registerParagraphLines();
  registerParagraphSpacing();
  registerStylePalette();
  registerTabsAndIndents();
  registerUpdateStyle();
}

}  // namespace fv
