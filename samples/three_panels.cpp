#include "template_sources.h"

namespace fv::samples {

// A sheet lies on its side and is folded twice.
static constexpr double Wide = 841.9, High = 595.3, Panel = Wide / 3, Margin = 26;

static void addStyles(Pages& pages) {
  pages.defineColor("Pine", "1f4f4d");
  pages.defineColor("Moss", "4f8a7b");
  pages.defineColor("Sage", "b9cdb6");
  pages.defineColor("Ember", "d9683a");
  pages.defineColor("Sand", "f6e7cc");
  pages.defineColor("Ink", "24302f");
  pages.defineColor("White", "fffdf7");
  pages.defineColor("Green", "86ad6a");
  pages.defineColor("Red", "d1503a");
  pages.defineStyle("Text", "", {font("P052"), size(11, 16), color("Ink"), unbroken(), below(6)});
  pages.defineStyle("Small", "Text", {font("Inter"), size(8, 12), below(0)});
  pages.defineStyle("Kicker", "Small", {size(7.5, 12), color("Ember"), letters(Bold), label(), below(5)});
  pages.defineStyle("Headline", "Text", {size(24, 27), color("Pine"), letters(Bold), below(6)});
  pages.defineStyle("Title", "Headline", {size(40, 42)});
  pages.defineStyle("Lead", "Text", {size(14, 18.5), color("Moss"), letters(Italic), below(6)});
  pages.defineStyle("Numbered", "Text", {numbered()});
  pages.defineStyle("Panel Title", "Headline", {size(26, 31), color("Sand"), below(14)});
  pages.defineStyle("Panel Text", "Text", {color("Sand")});
  pages.defineStyle("Panel Kicker", "Kicker", {color("Sage")});
  pages.defineStyle("Centered", "Text", {aligned(TextAlignment::Centered)});
  pages.defineStyle("Centered Address", "Small", {aligned(TextAlignment::Centered)});
  pages.defineStyle("Centered Kicker", "Kicker", {above(14), aligned(TextAlignment::Centered)});
}

static void layOutOutside(Pages& pages, const TemplateSources& sources) {
  // The cover lies on the right, the back in the middle, and the left panel is folded in.
  pages.addDrawing({2 * Panel, 0, Wide, High}, sources.drawing("Hills.svg"));
  pages.addText({2 * Panel + Margin, 38, Wide - Margin, 200},
                "Kicker|Wend Bay on foot\nTitle|Three walks before supper");

  pages.addBox({0, 0, Panel, High}, {.fill = "Pine"});
  pages.addText({Margin, 38, Panel - Margin, 560},
                "Panel Kicker|Before you set out\n"
                "Panel Title|Bring a flask, and somebody to share it with.\n"
                "Panel Text|All three walks begin at the harbor steps and end within sight of a kettle. None of them "
                "needs more than a pair of shoes that you do not mind.\n"
                "Panel Text|The paths are marked with painted stones: white for the lighthouse, green for the wood, "
                "red for the mill. Children find them first.\n"
                "Panel Text|Leave the gates as you find them. If a gate is open and there are sheep on the road, it "
                "was not meant to be.");
  pages.addPicture({Margin, 430, Panel - Margin, 560}, sources.picture("Travel/Hot-Air Balloon.wmf"));

  pages.addPicture({Panel + 90, 60, 2 * Panel - 90, 140}, sources.picture("Travel/Camper Van.wmf"));
  pages.addText({Panel + Margin, 160, 2 * Panel - Margin, 420},
                "Centered Kicker|How to get here\n"
                "Centered|The bus from the station stops at the harbor steps every twenty minutes, and more often when "
                "the driver is hungry.\n"
                "Centered|There is room for forty cars behind the sail loft. On market days there is room for four.\n"
                "Centered Kicker|Ask us\n"
                "Centered|The visitors’ desk in the old customs house is open from nine to five. It has maps, plasters "
                "and a dog.");
  pages.addLine({Panel + 110, 500, 2 * Panel - 110, 500}, "Ember", 1);
  pages.addText({Panel + Margin, 512, 2 * Panel - Margin, 560},
                "Centered Address|Wend Bay Visitors’ Desk\nCentered Address|4 Quay Street, Wend Bay\n"
                "Centered Address|walks@example.org");
}

struct Walk {
  const char* picture;
  const char* stones;
  const char* words;
};

static void layOutInside(Pages& pages, const TemplateSources& sources) {
  static constexpr Walk Walks[] = {
      {"Buildings/Lighthouse.wmf", "White",
       "Kicker|First walk, 4 km\nHeadline|To the lighthouse\n"
       "Lead|An hour and a half, by the sea.\n"
       "Text|Follow the north wall past the boats and take the steps behind the net store. The path keeps to the edge "
       "of the cliff, but never too close.\n"
       "Numbered|At the bench, look back: this is the picture on all the postcards.\n"
       "Numbered|Ring at the keeper’s door. If the flag is up, so is the kettle.\n"
       "Numbered|Come home along the beach, unless the tide has other plans."},
      {"Nature/Fir Trees.wmf", "Green",
       "Kicker|Second walk, 6 km\nHeadline|The quiet wood\n"
       "Lead|Two hours, mostly in the shade.\n"
       "Text|Leave the town by Upper Lane. After the last house the road becomes a path, and after the last dog the "
       "path becomes quiet.\n"
       "Numbered|Cross the brook on the flat stones. There are eleven, and the ninth one moves.\n"
       "Numbered|Keep to the left of the old fir. It has been hit by lightning twice and is proud of it.\n"
       "Numbered|The forest hut sells soup on weekends."},
      {"Buildings/Windmill.wmf", "Red",
       "Kicker|Third walk, 3 km\nHeadline|Up to the red mill\n"
       "Lead|One steep hour, and then the view.\n"
       "Text|Take the lane beside the bakery while the bread is still warm. You will want some by the time you reach "
       "the top.\n"
       "Numbered|The first bend is the worst one.\n"
       "Numbered|From the mill you can see three islands, or four when the air is clear.\n"
       "Numbered|The miller shows the stones at two o’clock. Bring a bag: flour is sold by the scoop."},
  };
  pages.turnTo(2);
  pages.addDrawing({0, 0, Wide, 206}, sources.drawing("Walks.svg"));  // goes on behind the pictures
  pages.addBox({0, 530, Wide, High}, {.fill = "Pine"});
  double left = 0;
  for (const Walk& walk : Walks) {
    pages.addPicture({left + 60, 40, left + Panel - 60, 206}, sources.picture(walk.picture));
    pages.addText({left + Margin, 226, left + Panel - Margin, 525}, walk.words);
    pages.addOval({left + Margin, 550, left + Margin + 34, 574}, {.fill = walk.stones});
    pages.addText({left + Margin + 46, 556, left + Panel - Margin, 580},
                  std::string("Panel Text|") + walk.stones + " stones show the way.");
    left += Panel;
  }
}

bool makeThreePanels(const TemplateSources& sources) {
  Pages pages({.wide = true, .count = 2, .margin = Margin});
  addStyles(pages);
  layOutOutside(pages, sources);
  layOutInside(pages, sources);
  return pages.save(sources.file("three-panels.fvx"),
                    "A leaflet on one sheet that is printed on both sides and folded twice.");
}

}  // namespace fv::samples
