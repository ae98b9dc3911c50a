#include "dialogs/wizards/calendar_block.h"
#include "template_sources.h"

namespace fv::samples {

// Three columns on each page.
static constexpr double Left = 42, ThirdLeft = 393.5, SecondRight = 377.5, Right = 553.3;
static constexpr Columns Two{.count = 2, .gap = 16, .balanced = true}, Three{.count = 3, .gap = 16, .balanced = true};

static void addChoices(Pages& pages) {
  pages.addChoice("[L]Name of the newsletter", "Town News");
  pages.addChoice("[G]About your newsletter", "3, 4, 5, 6");
  pages.addChoice("Issue", "Spring");
  pages.addChoice("Publisher", "The Harbor Committee");
  pages.addChoice("Address", "2 Quay Street, Wend Bay");
  pages.addChoice("E-mail", "news@example.org");
  pages.addChoice("[P]Which picture stands for your town?",
                  "5, Buildings/Lighthouse.wmf, Buildings/Church.wmf, Buildings/Windmill.wmf, Buildings/Castle.wmf, "
                  "Buildings/City.wmf");
  pages.addChoice("[C]Which month does the calendar show?", "1, -1, -1");
}

static void addStyles(Pages& pages) {
  pages.defineColor("Night", "16324a");
  pages.defineColor("Sea", "2b6579");
  pages.defineColor("Coral", "c8452f");
  pages.defineColor("Sunrise", "f3cf97");
  pages.defineColor("Sand", "f8efe0");
  pages.defineColor("Ink", "22262b");

  constexpr TextAlignment Justified = TextAlignment::JustifiedLeft, OnTheLeft = TextAlignment::Left;
  pages.defineStyle("Text", "", {font("P052"), size(9.6, 13.4), color("Ink"), aligned(Justified), indented(11)});
  pages.defineStyle("First", "Text", {indented(0), dropCapital()});
  pages.defineStyle("Numbered", "Text", {aligned(OnTheLeft), indented(0), below(4), numbered(), undivided()});
  pages.defineStyle("Notice", "Text", {aligned(OnTheLeft), unbroken(), indented(0), below(8)});
  pages.defineStyle("Headline", "Notice", {size(25, 28), color("Night"), letters(Bold), below(6)});
  pages.defineStyle("Large Headline", "Headline", {size(33, 38)});
  pages.defineStyle("Title", "Headline", {size(49, 54), below(0)});
  pages.defineStyle("Lead", "Notice", {size(12.5, 16.5), color("Sea"), letters(Italic), below(0)});
  pages.defineStyle("Small", "Notice", {font("Inter"), size(7.5, 11), color("Night"), below(0)});
  pages.defineStyle("Small Right", "Small", {aligned(TextAlignment::Right)});
  pages.defineStyle("Kicker", "Small", {color("Coral"), letters(Bold), label(), below(4)});
  pages.defineStyle("Footer", "Small", {size(7, 10), color("Sea"), letters(Bold), label()});
  pages.defineStyle("Panel Kicker", "Kicker", {color("Sunrise")});
  pages.defineStyle("Panel Title", "Headline", {size(13, 15.5), color("Sand"), above(9), below(1)});
  pages.defineStyle("Panel Date", "Panel Kicker", {above(10), below(0)});
  pages.defineStyle("Panel Event", "Panel Title", {above(0)});
  pages.defineStyle("Panel Sender", "Headline", {size(15, 19)});
  pages.defineStyle("Panel Text", "Notice", {color("Sand"), below(0)});
  pages.defineStyle("Invitation", "Large Headline",
                    {size(42, 46), below(10), color("Sand"), aligned(TextAlignment::Centered)});
  pages.defineStyle("Invitation Text", "Lead", {color("Sunrise"), aligned(TextAlignment::Centered)});
  pages.defineStyle("Quote", "Lead", {size(23, 29), aligned(TextAlignment::Centered)});

  // Of the lists that the program makes; it knows them by these names.
  for (const char* title : {"Contents-Title", "Index-Title"}) pages.defineStyle(title, "Headline", {});
  for (const char* entry : {"Contents-1st", "Index-Main"}) pages.defineStyle(entry, "Notice", {below(0)});
  for (const char* entry : {"Contents-2nd", "Index-Sub"})
    pages.defineStyle(entry, "Notice", {below(0), {{AttributeId::LeftIndent, twips(12)}}});
  pages.defineStyle("Index-Separator", "Notice", {color("Coral"), letters(Bold), above(8), below(0)});
}

static void layOutFront(Pages& pages, const TemplateSources& sources) {
  pages.addText({Left, 27, 300, 40}, "Small|{2}");
  pages.addText({300, 27, Right, 40}, "Small Right|{3}");
  pages.addLine({Left, 42, Right, 42}, "Night", 0.75);
  pages.addText({Left, 64, 490, 125}, "Title|{0}");
  pages.addPicture({493, 53, Right, 117}, sources.picture("Buildings/Lighthouse.wmf"));
  pages.addDrawing({0, 126, PageWidth, 406}, sources.drawing("Harbor.svg"));
  pages.addText({Left, 423, SecondRight + 8, 465}, "Large Headline|The boats come home");
  pages.addText({Left, 466, SecondRight, 504},
                "Lead|Six wooden boats, one cold spring tide, and half the town out on the quay to catch the ropes.");
  pages.addText({Left, 788, SecondRight, 801}, "Small Right|Continues on page\u00a0{on 2}");
  pages.addBox({ThirdLeft, 424, Right, 800}, {.fill = "Night"});
  pages.addText({ThirdLeft + 14, 440, Right - 12, 790},
                "Panel Kicker|In this issue\n"
                "Panel Title|A garden on the old slipway\n"
                "Panel Text|Sea kale, thrift and a goat. Page\u00a0{on 2}\n"
                "Panel Title|Dates to keep\n"
                "Panel Text|From the sail loft to the quay supper. Page\u00a0{on 3}\n"
                "Panel Title|A whale knows the wind\n"
                "Panel Text|Class four reads the wind. Page\u00a0{on 3}\n"
                "Panel Title|Harbor seed cake\n"
                "Panel Text|Keeps for a week, if hidden. Page\u00a0{on 4}\n"
                "Panel Title|Swap, lend, find\n"
                "Panel Text|One piano, one ladder, one left boot. Page\u00a0{on 4}");
}

static void layOutLeftPage(Pages& pages, const TemplateSources& sources) {
  pages.turnTo(2);
  pages.addText({Left, 40, Right, 54}, "Kicker|The boats come home");
  pages.addLine({Left, 56, Right, 56}, "Night", 0.75);
  pages.addDrawing({0, 172, PageWidth, 382}, sources.drawing("Garden.svg"));
  pages.addText({Left, 400, Right, 414}, "Kicker|Out of doors");
  pages.addText({Left, 414, Right, 454}, "Large Headline|A garden on the old slipway");
  pages.addText({Left, 456, Right, 476}, "Lead|Sea kale, thrift, and a goat with opinions about fennel.");
  pages.addText({Left, 488, Right, 680}, sources.text("garden.txt"), Three);
  pages.addBox({Left, 684, Right, 796}, {.fill = "Sand"});
  pages.addText({Left + 40, 717, Right - 40, 791},
                "Quote|“We plant what wants to be here.\nQuote|Then we get out of its way.”");
}

static CalendarBlock calendarOfPanel() {
  CalendarBlock calendar = thisMonth();
  const ColorValue sand = colorNamed("Sand"), night = colorNamed("Night");
  calendar.colors = {sand, colorNamed("Sunrise"), sand, colorNamed("Sea"), night};
  return calendar;
}

static void layOutRightPage(Pages& pages, const TemplateSources& sources) {
  pages.turnTo(3);
  pages.addText({Left, 40, SecondRight, 54}, "Kicker|From the town hall");
  pages.addText({Left, 55, SecondRight, 88}, "Headline|Five things agreed");
  pages.addText({Left, 94, SecondRight, 300}, sources.text("council.txt"), Two);
  pages.addLine({Left, 226, SecondRight, 226}, "Night", 0.75);
  pages.addText({Left, 250, SecondRight, 264}, "Kicker|The school");
  pages.addText({Left, 265, SecondRight, 298}, "Headline|A whale knows the wind");
  pages.addPicture({222, 310, 374, 414}, sources.picture("Animals/Whale.wmf"), Pages::Wrap::Outside);
  pages.addText({Left, 306, SecondRight, 620}, sources.text("school.txt"), Two);
  pages.addBox({Left, 588, SecondRight, 796}, {.fill = "Sand"});
  pages.addPicture({Left + 18, 632, Left + 142, 752}, sources.picture("Office and School/Books.wmf"));
  pages.addText({Left + 160, 626, SecondRight - 16, 784},
                "Kicker|The library\n"
                "Headline|Take one, leave one\n"
                "Notice|The shelf in the old phone booth is open day and night. Please return the one about eels. "
                "Somebody is waiting for the last chapter.");

  pages.addBox({ThirdLeft, 0, PageWidth, 796}, {.fill = "Night"});
  pages.addText({ThirdLeft + 16, 40, Right, 54}, "Panel Kicker|Dates to keep");
  pages.addCalendar({ThirdLeft + 8.4, 56, Right + 7.6, 208}, calendarOfPanel());  // its ground has a margin
  pages.addText({ThirdLeft + 16, 214, Right, 630},
                "Panel Date|3rd, from seven\nPanel Event|Sail loft open\nPanel Text|Brushes and soup.\n"
                "Panel Date|8th, at ten\nPanel Event|Seed swap\nPanel Text|On the old slipway.\n"
                "Panel Date|12th, at six\nPanel Event|Quay supper\nPanel Text|Bring a chair and a neighbor.\n"
                "Panel Date|17th, at eight\nPanel Event|Choir evening\nPanel Text|Songs that everybody knows.\n"
                "Panel Date|21st, until nine\nPanel Event|Night market\nPanel Text|All along Quay Street.\n"
                "Panel Date|26th, at two\nPanel Event|Spring clean\nPanel Text|Gloves and cake are there.\n"
                "Panel Date|28th, at ten\nPanel Event|First trip\nPanel Text|Wind and wagtails willing.");
  pages.addPicture({ThirdLeft + 16, 640, Right, 770}, sources.picture("Celebrations/Fireworks.wmf"));
}

static void layOutBack(Pages& pages, const TemplateSources& sources) {
  pages.turnTo(4);
  pages.addBox({0, 0, PageWidth, 276}, {.fill = "Night"});
  pages.addDrawing({0, -66, PageWidth, 175}, sources.drawing("Bunting.svg"));
  pages.addText({Left, 186, Right, 270},
                "Invitation|The quay supper\n"
                "Invitation Text|Saturday the twelfth, from six o’clock. Bring a chair, a dish and a neighbor.");
  pages.addText({Left, 298, SecondRight, 312}, "Kicker|From the kitchen");
  pages.addText({Left, 313, SecondRight, 346}, "Headline|Harbor seed cake");
  pages.addText({Left, 348, SecondRight, 368}, "Lead|It keeps for a week in a tin, or for an afternoon on a boat.");
  pages.addPicture({236, 380, 360, 474}, sources.picture("Food and Drink/Coffee.wmf"), Pages::Wrap::Outside);
  pages.addText({Left, 378, SecondRight, 630}, sources.text("cake.txt"), Two);
  pages.addText({ThirdLeft, 298, Right, 630}, sources.text("notices.txt"));

  // Folded twice and stamped, it needs no envelope.
  pages.addBox({Left, 640, Right, 796}, {.fill = "Sand"});
  pages.addText({Left + 18, 658, 250, 780}, "Panel Sender|{0}\nSmall|{3}\nSmall|{4}\nSmall|{5}");
  for (const double y : {714, 738, 762}) pages.addLine({300, y, Right - 16, y}, "Night", 0.5);
}

bool makeTownNews(const TemplateSources& sources) {
  Pages pages({.count = 4, .facing = true});
  addChoices(pages);
  addStyles(pages);
  layOutFront(pages, sources);
  layOutLeftPage(pages, sources);
  layOutRightPage(pages, sources);
  layOutBack(pages, sources);
  pages.addStory({{1, {Left, 509, SecondRight, 785}, Two}, {2, {Left, 66, Right, 250}, Three}},
                 sources.text("boats.txt"));
  pages.addFooters("{page}   {0}", "{0}   {page}");
  return pages.save(sources.file("town-news.fvx"),
                    "A newsletter of four pages, with a story that goes on from the front page to the next one.");
}

}  // namespace fv::samples
