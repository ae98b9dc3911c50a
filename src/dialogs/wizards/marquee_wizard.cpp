/*
 * Asks for the ground of a marquee, the number of its lines and the properties of each line, then
 * places it as an applet with a still picture. The answers gather in one state of the session,
 * which runMarqueeWizard fills before the sheet opens and reads after it has closed. Pages 4 to 8
 * come once for each line: the state holds the index of the line in question, and Next on page 8
 * leads back to page 4 until the last line is done. A cancelled sheet places nothing.
 */
#include "dialogs/wizards/marquee_wizard.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <string>
#include <utility>

#include "dialogs/wizards/marquee_parameters.h"
#include "docfile/streams/applet_streams.h"
#include "exchange/pictures/applet_files.h"
#include "frame/commands/command_table.h"
#include "frame/commands/selection_menus.h"
#include "frame/dialog_kit/dialog_registry.h"
#include "frame/dialog_kit/list_items.h"
#include "frame/dialog_kit/property_sheets.h"
#include "model/objects/object_queries.h"
#include "model/picture_entries.h"
#include "model/publication.h"
#include "model/shown_page.h"
#include "platform/desktop/dialogs/property_sheet.h"
#include "platform/desktop/look/theme.h"
#include "platform/graphics/metafiles/metafile_player.h"
#include "shared/command_ids.h"
#include "shared/dialog_ids.h"
#include "shared/message_boxes.h"
#include "shared/number_of.h"
#include "shared/program_hub.h"
#include "shared/samples.h"
#include "shared/session.h"
#include "shared/sheet_ids.h"
#include "shared/string_ids.h"
#include "shared/web_addresses.h"
#include "textedit/objects/object_editing.h"

namespace fv {

namespace {

enum Item : int {
  Colors = 236,
  Text = 200,
  Link = 201,
  Bold = 65,
  Italic = 66,
  Sample = 260,
};
// Both ends belong to the group, and the ids between them must follow each other without a gap.
struct Choices {
  int first, last;
};
// Pages use the same ids for different questions. Upper is the count on page 3, the face on page 6
// and the place on page 8; Lower is the size on page 6 and the speed on page 7.
constexpr Choices Upper{61, 63}, Lower{71, 74}, Directions{61, 62};

struct MarqueeWizard {
  Marquee marquee;
  // An index into marquee.lines that must stay below their number. askForCount sets it back to 0
  // when it takes a count.
  std::size_t line = 0;  // that the pages ask for
};
MarqueeWizard& wizard() { return session().part<MarqueeWizard>(); }

// ---- What a choice means stands in a hidden text

std::string meaningOf(const Dialog& page, int choice) {
  // Button 61 has its meaning in item 161, and the box Bold, 65, in item 165. These texts go into
  // the line unchanged, so they must be the words and numbers that the parameters use, whatever
  // the visible labels say.
  static constexpr int MeaningOffset = 100;
  return page.item(choice + MeaningOffset).text();
}

std::string chosen(const Dialog& page, Choices of) { return meaningOf(page, page.checkedRadio(of.first, of.last)); }
// A meaning that does not begin with a number gives 0.
int chosenNumber(const Dialog& page, Choices of) { return std::atoi(chosen(page, of).c_str()); }

void choose(const Dialog& page, Choices of, const std::string& meaning) {
  // If no meaning matches, no button is checked here and the group stays as it was.
  for (int choice = of.first; choice <= of.last; ++choice) {
    if (meaningOf(page, choice) == meaning) page.checkRadio(of.first, of.last, choice);
  }
}

// The first question of a page, where the arrow keys go on from what was chosen.
void chooseFirst(const Dialog& page, Choices of, const std::string& meaning) {
  choose(page, of, meaning);
  page.item(page.checkedRadio(of.first, of.last)).focus();
}

void showColors(const Dialog& page, ColorValue current) {
  listColors(page.item(Colors), {.kind = Colors, .currentColor = current}, true);
}

ColorValue chosenColor(const Dialog& page, ColorValue before) {
  const Control colors = page.item(Colors);
  // The data of an entry is its index in the publication's color table. With nothing selected the
  // color from before is kept.
  return colors.selected() < 0 ? before
                               : openPublication()->colors.entries[std::size_t(colors.data(colors.selected()))].color;
}

// ---- Pages for the whole marquee

int askForGround(const Dialog& page, int notification) {
  ColorValue& ground = wizard().marquee.ground;
  if (notification == PageShown) showColors(page, ground);
  // Only Next takes the color; going back leaves the ground as it was.
  if (notification == PageNext) ground = chosenColor(page, ground);
  return 0;
}

// They begin beneath each other.
void setCount(std::vector<MarqueeLine>& lines, std::size_t count) {
  static constexpr std::array<std::array<const char*, Marquee::MostLines>, Marquee::MostLines> Places{
      {{"MIDDLE"}, {"TOP", "BOTTOM"}, {"TOP", "MIDDLE", "BOTTOM"}}};
  // With the same count the lines keep the places that the user chose for them. Another count sets
  // all places anew.
  if (lines.size() == count) return;
  // Fewer lines drop the last ones with all their answers; added ones begin with the defaults of
  // MarqueeLine.
  lines.resize(count);
  // The row for two lines is Places[1], which gives "TOP" and "BOTTOM". The count must lie between
  // 1 and MostLines.
  for (std::size_t i = 0; i < count; ++i) lines[i].place = Places[count - 1][i];
}

int askForCount(const Dialog& page, int notification) {
  if (notification == PageShown) chooseFirst(page, Upper, std::to_string(wizard().marquee.lines.size()));
  if (notification == PageNext) {
    setCount(wizard().marquee.lines, std::size_t(chosenNumber(page, Upper)));
    // Lines may just have been dropped, so an index from an earlier round could point past the
    // end.
    wizard().line = 0;
  }
  return 0;
}

// As it stands on the page, at the left of the area.
void paintSample(const Dialog& page, int, Surface& surface) {
  static constexpr int Proportion = 5;
  const Rect place = page.item(Sample).rect();
  // The proportion is that of the still, 1000 to 200. An area of 400 by 60 shows it at 300 by 60,
  // while one of 200 by 60 has room for only 200 of the width.
  const RectF still(0, 0, std::min(place.width(), Proportion * place.height()), place.height());
  surface.fillRect({0, 0, double(place.width()), double(place.height())}, Brush::solid(theme()[Role::Surface]));
  playMetafile(surface, marqueeStill(wizard().marquee), still);
  surface.rectangle(still, {.color = theme()[Role::EdgeSoft]}, Brush::none());
}

// ---- Pages that come again for each line

using Step = void (*)(const Dialog& page, MarqueeLine& line);

// Moves the index from line to line and names the page to go to, or returns 0 to leave that to the
// sheet. With three lines, Next on the last page at index 0 makes it 1 and returns the first page;
// at index 2 it returns 0 and the round is over.
int goToOtherLine(const Dialog& page, int notification) {
  static constexpr int First = numberOf(DialogId::AnimatedMarqueeWizard4),
                       Last = numberOf(DialogId::AnimatedMarqueeWizard8);
  std::size_t& line = wizard().line;
  // Takes back the step that Next on the last page made. At the first line there is none to take
  // back.
  if (notification == PageBack && page.id() == First && line > 0) --line;
  if (notification != PageNext || page.id() != Last || line + 1 >= wizard().marquee.lines.size()) return 0;
  ++line;
  return First;
}

// Builds the handlers of one page from two steps: show puts a line into the controls, take reads
// them back into it. The lambdas hold copies of both pointers, because they are called long after
// this function has returned.
DialogHandlers forEachLine(Step show, Step take) {
  const auto hear = [take](const Dialog& page, int, int notification) {
    // Each click or choice takes the answers of the whole page at once, so that the sample shows
    // them before the user goes on.
    if (notification != Clicked && notification != Chosen) return;
    take(page, wizard().marquee.lines[wizard().line]);
    page.item(Sample).repaint();
  };
  const auto turn = [show, take](const Dialog& page, int notification) {
    // Each question, and the text that holds it for the first line; those for the others follow.
    static constexpr std::pair<int, int> Questions[] = {{21, 31}, {22, 41}};
    const int number = int(wizard().line);
    MarqueeLine& line = wizard().marquee.lines[wizard().line];
    if (notification == PageShown) {
      // At index 1 question 21 gets the text of item 32, and question 22 that of item 42. Each
      // page therefore needs hidden texts for as many lines as a marquee may have.
      for (const auto& [question, first] : Questions) page.item(question).setText(page.item(first + number).text());
      show(page, line);
      page.item(Sample).repaint();
    }
    // Going back takes the answers too, so they are there when the page is shown again. The
    // reference was bound above and still means this page's line when goToOtherLine moves the
    // index.
    if (notification == PageNext || notification == PageBack) take(page, line);
    return goToOtherLine(page, notification);
  };
  return {.command = hear, .page = turn, .paint = paintSample};
}

void showText(const Dialog& page, MarqueeLine& line) {
  static constexpr int Longest = 200;
  for (const int field : {Text, Link}) page.item(field).limitText(Longest);
  page.item(Text).setText(line.text);
  page.item(Link).setText(line.link);
  page.item(Text).focus();
}
void takeText(const Dialog& page, MarqueeLine& line) {
  line.text = page.item(Text).text();
  // The address is completed when it is taken, so the field may show a longer one when the page
  // comes again.
  line.link = completeWebAddress(page.item(Link).text());
}

void showColor(const Dialog& page, MarqueeLine& line) { showColors(page, line.color); }
void takeColor(const Dialog& page, MarqueeLine& line) { line.color = chosenColor(page, line.color); }

void showLetters(const Dialog& page, MarqueeLine& line) {
  chooseFirst(page, Upper, line.face);
  choose(page, Lower, std::to_string(line.size));
  // The style is one word run together, so each part is searched for in it: "BOLDITALIC" checks
  // both boxes.
  for (const int style : {Bold, Italic})
    page.item(style).check(line.style.find(meaningOf(page, style)) != std::string::npos);
}
void takeLetters(const Dialog& page, MarqueeLine& line) {
  line.face = chosen(page, Upper);
  line.size = chosenNumber(page, Lower);
  // This runs at every click on the page. Without clearing, the parts would pile up as "BOLDBOLD".
  line.style.clear();
  for (const int style : {Bold, Italic}) {
    if (page.item(style).checked() == 1) line.style += meaningOf(page, style);
  }
}

void showMove(const Dialog& page, MarqueeLine& line) {
  chooseFirst(page, Directions, line.direction);
  choose(page, Lower, std::to_string(line.speed));
}
void takeMove(const Dialog& page, MarqueeLine& line) {
  line.direction = chosen(page, Directions);
  line.speed = chosenNumber(page, Lower);
}

void showPlace(const Dialog& page, MarqueeLine& line) { chooseFirst(page, Upper, line.place); }
void takePlace(const Dialog& page, MarqueeLine& line) { line.place = chosen(page, Upper); }

// ---- The marquee

bool isLocked() { return isMarquee(selectedRecord()) && TestObjectLockFlag(selectedRecord()); }

void runMarqueeWizard() {
  if (isLocked()) return;  // a double click asks for no menu
  const std::string folder = sampleFolder("AnimatedMarqueeDir");
  std::optional<Applet> applet = folder.empty() ? std::nullopt : readAppletFolder(folder);
  // Asked before the sheet opens, so that nobody answers all the pages for a template that cannot
  // be read.
  if (!applet || applet->page.empty())
    return void(ShowMessageId(StringId::ComponentNotInstalledRun, BoxOk | BoxWarning));
  const std::optional<Applet> before = selectedRecord() ? appletOf(*selectedRecord()) : std::nullopt;
  // A selected applet whose parameters do not fit starts with the default marquee, as does no
  // applet at all. The assignment also sets the line back to 0, which matters because the state
  // outlives the sheet.
  wizard() = {before ? marqueeOf(before->parameters).value_or(Marquee()) : Marquee()};
  if (RunPropertySheet(SheetId::AnimatedMarquee, 0) == WizardCancelled) return;
  // The rest of the applet stays as it was read from the template folder; only its parameters come
  // from the answers.
  applet->parameters = marqueeParameters(wizard().marquee);
  placeApplet(*applet, marqueeStill(wizard().marquee));
}

}  // namespace

void registerMarqueeWizard() {
  using enum DialogId;
  registerDialogs({AnimatedMarqueeWizard1}, {});
  registerDialogs({AnimatedMarqueeWizard2}, {.page = askForGround});
  registerDialogs({AnimatedMarqueeWizard3}, {.page = askForCount});
  // The round over the lines runs from page 4 to page 8. If it is to begin or end with another
  // page, First and Last in goToOtherLine must change with it.
  registerDialogs({AnimatedMarqueeWizard4}, forEachLine(showText, takeText));
  registerDialogs({AnimatedMarqueeWizard5}, forEachLine(showColor, takeColor));
  registerDialogs({AnimatedMarqueeWizard6}, forEachLine(showLetters, takeLetters));
  registerDialogs({AnimatedMarqueeWizard7}, forEachLine(showMove, takeMove));
  registerDialogs({AnimatedMarqueeWizard8}, forEachLine(showPlace, takePlace));
  registerDialogs({AnimatedMarqueeWizard9}, {.paint = paintSample});
  addCommands(
      {{CommandId::AnimatedMarquee, runMarqueeWizard, {.needs = [](const SelectionFacts&) { return !isLocked(); }}}});
}

}  // namespace fv
