#include "template_sources.h"

namespace fv::samples {

bool makeSummerConcert(const TemplateSources& sources) {
  Pages pages({.margin = 36});
  pages.defineColor("Midnight", "14213d");
  pages.defineColor("Orange", "f4633a");
  pages.defineColor("Yellow", "ffb627");
  pages.defineColor("Teal", "1f8a84");
  pages.defineColor("Red", "c9304b");
  pages.defineColor("Cream", "fff6e9");
  pages.defineStyle("Text", "", {font("Inter"), size(12, 17), color("Cream"), unbroken()});
  pages.defineStyle("Title", "Text", {font("Inter Display"), size(66, 66), letters(Bold)});
  pages.defineStyle("Date", "Text", {size(18, 25), color("Yellow"), letters(Bold)});
  pages.addBox({0, 0, PageWidth, PageHeight}, {.fill = "Midnight"});
  pages.addDrawing({0, 0, PageWidth, PageWidth}, sources.drawing("Concert.svg"));
  pages.addText({36, 626, PageWidth - 36, 704}, "Title|Summer Concert");
  constexpr double Column = (PageWidth - 72) / 3;
  const char* columns[] = {"Date|Saturday, July 19\nText|Doors open at seven,\nText|the band begins at eight.",
                           "Date|Harbor Green\nText|Under the lime trees. If it rains, in the sail loft.",
                           "Date|Free, as air\nText|A hat goes round, and it is a large one."};
  double left = 36;
  for (const char* words : columns) {
    pages.addText({left, 736, left + Column - 12, 824}, words);
    left += Column;
  }
  return pages.save(sources.file("summer-concert.fvx"), "A poster that is read from across the street.");
}

}  // namespace fv::samples
