#include "template_sources.h"

namespace fv::samples {

bool makeLetterhead(const TemplateSources& sources) {
  Pages pages({.margin = 71});
  pages.defineColor("Night", "16324a");
  pages.defineColor("Sun", "ef8f5a");
  pages.defineColor("Sea", "2b6579");
  pages.defineColor("Ink", "22262b");
  pages.defineStyle("Text", "", {font("P052"), size(11, 16), color("Ink"), unbroken(), below(8)});
  pages.defineStyle("Address", "Text", {below(0)});
  pages.defineStyle("Subject", "Text", {letters(Bold), below(10)});
  pages.defineStyle("Name", "Text", {size(21, 25), color("Night"), letters(Bold), below(0)});
  pages.defineStyle("Trade", "Text", {font("Inter"), size(7.5, 12), color("Sea"), letters(Bold), label(), below(0)});
  pages.defineStyle("Small", "Text", {font("Inter"), size(8, 12), color("Night"), below(0)});

  pages.addDrawing({71, 38, 119, 84}, sources.drawing("Sunrise.svg"));
  pages.addText({132, 48, 420, 88}, "Name|Moreau & Field\nTrade|Boats of wood");

  pages.addText({71, 140, 330, 215}, "Address|Ms. Ada Okoro\nAddress|Upper Lane 7\nAddress|Wend Bay");
  pages.addText(
      {71, 250, 524, 720},
      "Address|March 3\n"
      "Subject|\n"
      "Subject|Your boat is ready\n"
      "Text|Dear Ms. Okoro,\n"
      "Text|The Marigold has her new planks, and we have run out of reasons to keep her. She floats, she "
      "points where you ask her to, and the kettle whistles in the right key.\n"
      "Text|Would Saturday at high tide suit you? That is ten past six, which sounds early until you have "
      "seen it. Bring gloves for the ropes, and something to break over the bow that you do not mind losing.\n"
      "Text|The bill is enclosed. It is smaller than the estimate, because Tomas likes her.\n"
      "Text|With kind regards,\n"
      "Text|\n"
      "Text|Ines Moreau");
  pages.addLine({71, 770, 524, 770}, "Night", 0.5);
  pages.addText({71, 778, 220, 806}, "Small|The Old Yard, Wend Bay");
  pages.addText({222, 778, 372, 806}, "Small|555 0142");
  pages.addText({372, 778, 524, 806}, "Small|yard@example.org");
  return pages.save(sources.file("letterhead.fvx"), "Paper for letters, with a sign of your own at its head.");
}

}  // namespace fv::samples
