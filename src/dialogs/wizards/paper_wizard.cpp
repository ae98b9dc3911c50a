/*
 * Lets the user choose a paper design and the sides of it that show, and writes the choice into
 * the publication once the wizard has finished. runWizard opens the sheet only when there are
 * designs for the paper size. The pages share one state: openDesigns fills it, showDesign loads
 * the pictures that paintSheet draws, and takeDesign and takeSides keep the answers. The
 * publication itself is not touched before putBehindPages, which works from a copy of the choice.
 */
#include "dialogs/wizards/paper_wizard.h"

#include <algorithm>
#include <cstddef>
#include <string>
#include <utility>
#include <vector>

#include "dialogs/wizards/paper_designs.h"
#include "drawing/page_marks.h"
#include "exchange/files/file_preview.h"
#include "frame/commands/command_table.h"
#include "frame/dialog_kit/dialog_registry.h"
#include "frame/dialog_kit/wizard_runner.h"
#include "model/doors.h"
#include "model/publication.h"
#include "platform/desktop/dialogs/property_sheet.h"
#include "platform/desktop/look/theme.h"
#include "platform/desktop/windows/event_loop.h"
#include "shared/command_ids.h"
#include "shared/dialog_ids.h"
#include "shared/disc_files.h"
#include "shared/message_boxes.h"
#include "shared/number_of.h"
#include "shared/program_hub.h"
#include "shared/sheet_ids.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

namespace {

// FrontSide to BothSides form one group of buttons, so their ids must stay next to each other.
// Preview is used twice: for the design on page 2 and for the back side on page 4, beside
// FrontPreview.
enum Item : int {
  Designs = 200,
  FrontSide = 201,
  BackSide = 202,
  BothSides = 203,
  Preview = 250,
  FrontPreview = 251,
  OrderingPaper = 301
};

struct PaperChoice {
  std::string design;  // empty: none
  PaperSideMode sides = PaperSideMode::None;
};

struct PaperWizard {
  std::vector<PaperDesign> designs;
  PaperChoice choice;
  PaperBackground pictures;  // of the design that is selected
  bool wide = false;         // and how they lie
};
PaperWizard& wizard() { return wizardState<PaperWizard>(); }

// ---- The design

const PaperDesign* selectedDesign(const Dialog& page) {
  const int entry = page.item(Designs).selected();
  // Entry 1 is designs[0]. No selection at all counts as no design too.
  return entry > 0 ? &wizard().designs[std::size_t(entry - 1)] : nullptr;  // the first one is "[None]"
}

void showDesign(const Dialog& page) {
  const PaperDesign* design = selectedDesign(page);
  page.item(HintTextItem).setText(design ? design->description : LoadStringRes(StringId::NoPaperBackground));
  const bool widePages = hasWidePages(openPublication()->pages);
  // The preview lies the way for which the design has pictures, preferring that of the pages. On
  // wide pages a design made only for tall ones gives false here, and on tall pages one made only
  // for wide ones gives true.
  wizard().wide = design ? design->showsWide(widePages) : widePages;
  // Loaded before the repaint below, because paintSheet draws only what the state holds.
  wizard().pictures = design ? paperPictures(design->of(wizard().wide)) : PaperBackground();
  page.item(Preview).setName(design ? design->name : LoadStringRes(StringId::NoPaperBackground));
  page.item(Preview).repaint();
}

bool openDesigns(const Dialog& page) {
  const Publication& publication = *openPublication();
  // The list below must keep the order of this vector, since entries are turned into designs by
  // their position. The pointers from selectedDesign lead into it as well.
  wizard().designs = paperDesigns(publication.pages);
  wizard().choice = {publication.paperDesignName, publication.paperSideMode};
  const Control list = page.item(Designs);
  list.add(LoadStringRes(StringId::NoneEntry));
  for (const PaperDesign& design : wizard().designs) list.add(design.name);
  const PaperDesign* chosen = findPaperDesign(wizard().designs, publication.paperDesignName);
  // The distance from the start of the vector is the index, and one more makes room for the entry
  // without a design: designs[1] is entry 2. A design that is no longer listed selects that first
  // entry.
  list.select(chosen ? int(chosen - wizard().designs.data()) + 1 : 0);
  showDesign(page);
  return true;
}

void chooseDesign(const Dialog& page, int id, int notification) {
  if (id != Designs) return;
  if (notification == Chosen) showDesign(page);
  if (notification == DoubleClicked) page.sheet().press(SheetNext);
}

int takeDesign(const Dialog& page, int notification) {
  if (notification != PageNext) return 0;
  PaperChoice& choice = wizard().choice;
  const PaperDesign* design = selectedDesign(page);
  choice.design = design ? design->name : std::string();
  // Only a design with a back of its own leaves something to ask about sides. Here 0 lets the
  // sheet go on in its order, and the sides stay as they were until takeSides.
  if (design && !design->of(wizard().wide).back.empty()) return 0;
  // With a single picture or none the sides follow from the design, so the page that asks for them
  // is passed over.
  choice.sides = design ? PaperSideMode::Front : PaperSideMode::None;
  return numberOf(DialogId::PaperDesignsWizard3);
}

// ---- Its sides

constexpr std::pair<int, PaperSideMode> Sides[] = {
    {FrontSide, PaperSideMode::Front}, {BackSide, PaperSideMode::Back}, {BothSides, PaperSideMode::FrontAndBack}};

bool openSides(const Dialog& page) {
  int button = FrontSide;
  // A mode that has no button, such as None, leaves the front side checked.
  for (const auto& [each, sides] : Sides) button = wizard().choice.sides == sides ? each : button;
  page.checkRadio(FrontSide, BothSides, button);
  page.item(FrontPreview).setName(page.item(FrontSide).text());
  page.item(Preview).setName(page.item(BackSide).text());
  return true;
}

int takeSides(const Dialog& page, int notification) {
  if (notification != PageNext) return 0;
  for (const auto& [button, sides] : Sides) {
    if (page.checkedRadio(FrontSide, BothSides) == button) wizard().choice.sides = sides;
  }
  return 0;
}

// A sheet of paper as the publication has it.
void paintSheet(const Dialog& page, int id, Surface& surface) {
  const Rect place = page.item(id).rect(), inside{0, 0, place.width(), place.height()};
  const PageTable& pages = openPublication()->pages;
  // The two lengths are sorted so that the sheet can lie as the pictures do, which may not be how
  // the publication's pages lie. Pages of 11 by 8 still give a tall sheet, 8 to 11, for a tall
  // design.
  const auto [shorter, longer] = std::minmax(pages.pageWidth, pages.pageHeight);
  const Rect sheet =
      wizard().wide ? FitRectToAspect(inside, longer, shorter) : FitRectToAspect(inside, shorter, longer);
  surface.fillRect(sheet, Brush::solid(pageMarks.page));
  // The page must be tested as well as the item, because on page 2 the same id shows the front.
  const bool isBack = page.id() == numberOf(DialogId::PaperDesignsWizard4) && id == Preview;
  const auto& picture = isBack ? wizard().pictures.back : wizard().pictures.front;
  // Without a picture the sheet stays blank. The edge is drawn last so that the picture cannot
  // cover it.
  if (picture) drawPaperPicture(surface, *picture, sheet);
  surface.rectangle(sheet, {.color = theme()[Role::Edge]}, Brush::none());
}

// ---- The end

void putBehindPages(const PaperChoice& choice) {
  Publication* publication = openPublication();
  // This runs as posted work, after the wizard, and the publication may have gone by then.
  if (!publication) return;
  publication->paperDesignName = choice.design;
  publication->paperSideMode = choice.sides;
  MarkModified(*publication);
  // Read again from the settings, so that nothing here leans on the wizard's own list.
  const std::vector<PaperDesign> designs = paperDesigns(publication->pages);
  const PaperDesign* design = findPaperDesign(designs, choice.design);
  const bool wide = hasWidePages(publication->pages);
  // The design has pictures only for pages that lie the other way. On wide pages the question is
  // about a design made for tall ones, and Yes turns the pages tall. After No the choice stays in
  // the publication, though it does not show while the pages lie like this.
  if (design && !design->of(wide).isMade()) {
    const StringId question =
        wide ? StringId::PaperBackgroundChosenDesignedTall : StringId::PaperBackgroundChosenDesignedWide;
    if (ShowMessageId(question, BoxYesNo | BoxQuestion) == BoxAnswer::Yes)
      DispatchMenuCommand(wide ? CommandId::PageTall : CommandId::PageWide);
  }
  ApplyPublicationProperties();
}

int finish(const Dialog&, int notification) {
  // The posted work carries its own copy of the choice and so does not depend on the wizard's
  // state when it runs.
  if (notification == PageFinish) post([choice = wizard().choice] { putBehindPages(choice); });
  return 0;
}

void openSuppliers(const Dialog& page, int id, int notification) {
  if (id == OrderingPaper && notification == Clicked) RunModalDialog(page.window(), DialogId::PaperDesignsWizard5);
}

void runWizard() {
  const PageTable& pages = openPublication()->pages;
  const DiscAnswer folder = EnsureSettingPathOnCd(StringId::KeyPaperBackgroundsDir);
  // The user gave up the search for the folder, so no message follows. An unreachable folder and
  // one without designs for this paper size both end in the message below.
  if (folder == DiscAnswer::GivenUp) return;
  if (folder == DiscAnswer::Reachable && !paperDesigns(pages).empty())
    return void(RunPropertySheet(SheetId::PaperDesigns, 0));
  ShowMessageBox(formatText(StringId::NotInstalledAnyPaper, {paperSizeName(pages)}), BoxOk | BoxInformation);
}

}  // namespace

void registerPaperWizard() {
  using enum DialogId;
  // The command has no condition of its own; whether there is anything to choose from is found out
  // in runWizard.
  addCommands({{CommandId::PaperDesigns, runWizard}});
  registerDialogs({PaperDesignsWizard1}, {});
  registerDialogs({PaperDesignsWizard2},
                  {.opening = openDesigns, .command = chooseDesign, .page = takeDesign, .paint = paintSheet});
  // Both this page and page 2 paint with paintSheet, which tells them apart by the id of the page.
  registerDialogs({PaperDesignsWizard4}, {.opening = openSides, .page = takeSides, .paint = paintSheet});
  // Return finishes: the focus stays off the button in the page.
  registerDialogs({PaperDesignsWizard3},
                  {.opening = [](const Dialog&) { return false; }, .command = openSuppliers, .page = finish});
  registerDialogs({PaperDesignsWizard5}, {});
}

}  // namespace fv
