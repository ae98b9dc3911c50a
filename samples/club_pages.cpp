/*
 * Builds the template of a Web site with three pages: choices first, then styles and the color
 * scheme, then the same head on each page, and last what differs from page to page. The head links
 * the pages with one another, so all of them must exist before it is added. The functions for the
 * contents add to whatever page was turned to before the call. Numbers in braces stand for the
 * answers, counted from 0 in the order of the choices.
 */
#include "exchange/pictures/color_schemes.h"
#include "model/doors.h"
#include "model/publication.h"
#include "template_sources.h"

namespace fv::samples {

// Texts, sizes and places are such that browsers show them as they stand here, in whatever colors the site gets.
static constexpr double Left = 36, Right = 504, Side = 372, SideOfMain = 344;

// Adds the strip, picture, name, motto and navigation to one page, counted from 1. It leaves that
// page turned to.
static void addHead(Pages& pages, const TemplateSources& sources, int page) {
  pages.turnTo(page);
  pages.addDrawing({0, 0, 540, 60}, sources.drawing("Strip.svg"));
  pages.addPicture({Left, 80, 108, 152}, sources.picture("Travel/Sailing Boat.wmf"));
  pages.addText({124, 88, Right, 118}, "Title|{1}");
  pages.addText({124, 122, Right, 142}, "Text|{3}");
  double left = Left;
  int target = 0;
  // The names stand in the order of the pages, as the position in this list decides where a link
  // leads. A fourth name would need a fourth page.
  for (const char* name : {"Home", "Events", "Join us"}) {
    ++target;
    // The entry of the page itself is bold and has no link; the other two are plain and lead to
    // their pages.
    PageObject& entry =
        pages.addText({left, 168, left + 72, 186}, (target == page ? "Here|" : "Text|") + std::string(name));
    if (target != page) {
      // Pages count from 1 here but from 0 in the order, so "Events", target 2, takes entry 1. The
      // link holds the slot found there and not the number of the page.
      const PageSlot slot = openPublication()->pages.order[std::size_t(target - 1)];
      pages.linkTo(entry, {.linkKind = HyperlinkKind::Page, .targetPage = slot});
    }
    // Entries are 72 wide with gaps of 12, so they begin at 36, 120 and 204.
    left += 84;
  }
  pages.addLine({Left, 192, Right, 192}, "Coral", 1.5);
}

// The wide column ends at 344 and the narrow one begins at 372, which leaves 28 between them. Both
// begin at the same height, below the drawing.
static void addFirstPage(Pages& pages, const TemplateSources& sources) {
  pages.addDrawing({Left, 210, Right, 281}, sources.drawing("Regatta.svg"));
  pages.addText(
      {Left, 290, SideOfMain, 540},
      "Headline|There is a seat for you\n"
      "Text|We row because the bay is there, and because the bakery opens at nine. Some of us race. Most of us "
      "do not. All of us have fallen in at least once, and have a story about it.\n"
      "Further|You need no boat, no muscles and no special shoes. What you need is a free Saturday and a towel.\n"
      "Headline|What we do\n"
      "Text|In spring we scrape and paint. In summer we row to the island and back, with a picnic in between. "
      "In the fall there is the long race to the lighthouse, which we have never won. In winter we sit by the "
      "stove and explain why.");
  pages.addText({Side, 290, Right, 540},
                "Headline|Meet us\n"
                "Text|{4}\n"
                "Text|{5}\n"
                "Headline|This week\n"
                "Text|The slipway is being mended. Please carry the boats down the steps, and mind the third one.");
}

// There is no drawing here, so the columns begin right below the line of the head, at 208 instead
// of 290.
static void addEvents(Pages& pages) {
  pages.addText({Left, 208, SideOfMain, 580},
                "Headline|Events\n"
                "Date|First Saturday in April\n"
                "Text|Paint day. Wear something that you never liked.\n"
                "Date|Every Wednesday in June\n"
                "Text|Evening rows for beginners. We leave at six and are back before the midges.\n"
                "Date|Last Sunday in July\n"
                "Text|To the island, with sandwiches. Families are welcome, dogs by agreement with the other dogs.\n"
                "Date|Second Saturday in September\n"
                "Text|The long race. Spectators stand on the north wall and shout the wrong names.\n"
                "Date|First Friday in December\n"
                "Text|Stove, soup and prizes. There is one for the best excuse.");
  pages.addText({Side, 208, Right, 580},
                "Headline|Good to know\n"
                "Text|If the flag on the boathouse is red, we stay ashore and drink tea.\n"
                "Further|Life jackets hang behind the door. Yours is the one that fits.");
}

static void addMembership(Pages& pages) {
  pages.addText(
      {Left, 208, SideOfMain, 408},
      "Headline|Join us\n"
      "Text|Come by on any Saturday and ask for a seat. The first three times are free, so that you can find "
      "out whether you like us.\n"
      "Further|After that a year costs as much as two pairs of good gloves. Children and students pay for one "
      "glove.\n"
      "Headline|Write to us\n"
      "Text|We answer on Mondays, when our arms are tired.");
  // The address has a box of its own because a link belongs to a whole object. The box begins at
  // 408, where the text above ends, so that it reads as the next line.
  PageObject& address = pages.addText({Left, 408, SideOfMain, 426}, "Text|{6}");
  // The target is written out and matches the default answer that {6} shows. Whoever changes one
  // default must change the other.
  pages.linkTo(address, {.linkKind = HyperlinkKind::Mail, .target = "club@example.org"});
  pages.addText({Side, 208, Right, 400},
                "Headline|Bring along\n"
                "Text|A towel\n"
                "Text|A hat that stays on\n"
                "Text|Something to share at ten o’clock");
}

// The page is as wide as the strip in its head, 540, so a margin of 36 puts the right edge of the
// contents at 504.
bool makeClubPages(const TemplateSources& sources) {
  Pages pages({.paper = PaperCodes::WideScreen, .count = 3, .margin = Left, .height = 600});
  pages.addChoice("[W]Which colors shall the pages have?", "5, Plain White, Cream, Sky, Mint, Slate");
  pages.addChoice("[L]Name of the club", "Wend Bay Rowing Club");
  // This entry takes a number like the others. The motto is therefore {3}, the meeting place {4},
  // the time {5} and the e-mail {6}; a choice put in before them would shift every later number in
  // the texts.
  pages.addChoice("[G]About your club", "4, 5, 6, 7");
  pages.addChoice("Motto", "Since 1921, rain or shine");
  pages.addChoice("Meeting place", "The boathouse on Quay Street");
  pages.addChoice("Meeting time", "Saturdays at ten");
  pages.addChoice("[E]E-mail", "club@example.org");
  pages.addChoice("[P]Which picture suits your club?",
                  "6, Travel/Sailing Boat.wmf, Travel/Bicycle.wmf, Nature/Mountains.wmf, Nature/Flower.wmf, "
                  "Office and School/Books.wmf, Animals/Butterfly.wmf");
  pages.defineColor("Coral", "d9573c");
  pages.defineStyle("Text", "", {font("Arial"), size(12), color(""), unbroken()});
  pages.defineStyle("Title", "Text", {size(24), letters(Bold)});
  // Styles take over what their base says and change only what is listed. "Date" builds on
  // "Further" and so has its space above too, besides being bold.
  pages.defineStyle("Headline", "Text", {size(18), letters(Bold), above(21)});
  pages.defineStyle("Further", "Text", {above(14)});  // browsers leave out what is less than a line
  pages.defineStyle("Date", "Further", {letters(Bold)});
  pages.defineStyle("Here", "Text", {letters(Bold)});
  // The Web settings are used without a test, so the publication must already have them here.
  SiteSettings& site = *openPublication()->web;
  // The assignment is finished before the call, so the settings bear the name by the time the
  // scheme is loaded. It has to be one of the names offered in the first choice.
  LoadScheme(site.schemeName = "Cream", site);
  site.title = "Wend Bay Rowing Club";

  // The heads leave page 3 turned to, so each page is turned to again before its contents are
  // added.
  for (int page = 1; page <= 3; ++page) addHead(pages, sources, page);
  pages.turnTo(1);
  addFirstPage(pages, sources);
  pages.turnTo(2);
  addEvents(pages);
  pages.turnTo(3);
  addMembership(pages);
  return pages.save(sources.file("club-pages.fvx"),
                    "A Web site of three pages for a club, in the colors that you choose.");
}

}  // namespace fv::samples
