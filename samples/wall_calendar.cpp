#include "dialogs/wizards/calendar_block.h"
#include "template_sources.h"

namespace fv::samples {

bool makeWallCalendar(const TemplateSources& sources) {
  Pages pages({.margin = 42});
  pages.addChoice("[C]Which month does the calendar show?", "1, -2, -1");
  pages.defineColor("Lake", "20435a");
  pages.defineColor("Ember", "c8452f");
  pages.defineColor("Mist", "6f86a0");
  pages.defineColor("Line", "b9c6d0");
  pages.defineStyle("Text", "", {font("P052"), size(11, 16), color("Lake"), unbroken()});

  constexpr double Picture = PageWidth * 800 / 1190;
  pages.addDrawing({0, 0, PageWidth, Picture}, sources.drawing("Lake.svg"));
  CalendarBlock month = thisMonth();
  month.roomToWrite = true;
  month.colors = {colorNamed("Ember"), colorNamed("Mist"), colorNamed("Lake"), colorNamed("Line"), WhiteValue};
  pages.addCalendar({42, Picture + 26, PageWidth - 42, PageHeight - 36}, month);
  return pages.save(sources.file("wall-calendar.fvx"), "A month for the wall, with room to write beneath each date.");
}

}  // namespace fv::samples
