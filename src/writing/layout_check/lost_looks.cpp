#include "writing/layout_check/lost_looks.h"

#include <optional>

#include "drawing/pages/overlap_groups.h"
#include "frame/dialog_kit/dialog_registry.h"
#include "model/stories/hyperlinks.h"
#include "shared/dialog_ids.h"
#include "shared/message_boxes.h"
#include "shared/program_hub.h"
#include "shared/string_ids.h"
#include "text/fonts/font_table.h"
#include "textedit/edit_step.h"
#include "writing/layout_check/web_layout_checks.h"
#include "writing/layout_check/web_text_defaults.h"

namespace fv {

// ---- The font for letters whose own readers may lack

namespace {
enum Item { Fonts = 100 };

struct ChosenFont {
  FontId font = 0;
};
}  // namespace

static bool openFonts(const Dialog& dialog) {
  const Control list = dialog.item(Fonts);
  for (const std::string& font : webFonts()) list.add(font);
  list.select(0);
  return true;
}

static void handleFonts(const Dialog& dialog, int id, int notification) {
  if (id == DialogCancel && notification == Clicked) dialog.close(DialogCancel);
  const bool takes = (id == DialogOk && notification == Clicked) || (id == Fonts && notification == DoubleClicked);
  const Control list = dialog.item(Fonts);
  if (!takes || list.selected() < 0) return;
  session().part<ChosenFont>().font = FindFontByName(list.entry(list.selected())).value_or(FontId());
  dialog.close(DialogOk);
}

void registerWebFonts() { registerDialogs({DialogId::SelectFont}, {.opening = openFonts, .command = handleFonts}); }

// ---- What the user chose

bool fixLooks(PageObject& object, bool asksForFont, const Window& owner) {
  if (asksForFont && RunModalDialog(owner, DialogId::SelectFont) != DialogOk) return false;
  EditStep step(StringId::UndoLayoutCheck);
  for (PageObject* text : webTexts(object)) {
    step.touch(*text);
    applyWebTextDefaults(*text, session().part<ChosenFont>().font);
  }
  return true;
}

static void decide(PageObject& object, std::uint32_t decision) {
  EditStep step(StringId::UndoLayoutCheck);
  for (PageObject* text : webTexts(object)) {
    step.touch(*text);
    if (HyperlinkRecord* record = FindWebProperties(*text, true)) record->webFlags |= LostLook::Decided | decision;
  }
}

bool publishAsPicture(PageObject& object, const Window& owner) {
  if (isLargePicture(object.bounds) &&
      ShowMessageId(StringId::IfConvertedPictureWhen, BoxYesNo | BoxQuestion, {}, owner) != BoxAnswer::Yes)
    return false;
  decide(object, LostLook::AsPicture);
  return true;
}

void ignoreLostLooks(PageObject& object) { decide(object, LostLook::Ignored); }

}  // namespace fv
