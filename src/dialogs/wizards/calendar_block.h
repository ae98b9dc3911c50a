// A calendar as its embedded object stores it: one month with its looks.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "model/types.h"
#include "platform/desktop/windows/clipboard.h"
#include "platform/files/bytes.h"
#include "platform/graphics/metafiles/metafile_records.h"

namespace fv {

struct PageObject;

struct CalendarBlock {
  enum Grid : int { Rules, Boxes, NoLines };  // between the weeks, or around each day

  static constexpr int LastYear = 9999;

  int month = 0, day = 1, year = 0;    // month from 0
  int firstWeekday = 0, dayNames = 1;  // from 0, Monday; initials, short, whole
  bool roomToWrite = false;
  int grid = Rules;
  std::string picture;                                                     // a file in the folder of calendars
  std::array<std::string, 3> faces{"Arial", "Arial", "Arial"};             // title, weekdays, dates
  std::array<ColorValue, 5> colors{0, 0x606060, 0, 0xC0C0C0, WhiteValue};  // the same, lines, ground
  int lineWeight = 10;                                                     // twips
  std::string style;
};
std::vector<std::uint8_t> writeCalendarBlock(const CalendarBlock& block);  // 704 bytes
std::optional<CalendarBlock> readCalendarBlock(Bytes bytes);
Metafile calendarMetafile(const CalendarBlock& block, Size twips);

inline constexpr std::string_view CalendarFormat = "Calendar";      // of data, and the stream of the object
DataObject calendarData(const CalendarBlock& block);                // for placeEmbedded and giveToEmbedded
std::optional<CalendarBlock> calendarOf(const PageObject& object);  // none: it is no calendar

}  // namespace fv
