// A calendar as its embedded object stores it: one month with its looks.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "model/types.h"
#include "platform/desktop/windows/clipboard.h"
#include "platform/files/bytes.h"
#include "platform/graphics/metafiles/metafile_records.h"

namespace fv {

struct PageObject;

struct CalendarBlock {
  int month = 0, day = 1, year = 0;  // month from 0
  int firstWeekday = 0, dayNames = 1;
  bool roomToWrite = false;
  int grid = 0;
  std::string picture;
  std::array<std::string, 3> faces;    // title, weekdays, dates
  std::array<ColorValue, 5> colors{};  // the same, lines, ground
  int lineWeight = 0;
  std::string style;
};
std::vector<std::uint8_t> writeCalendarBlock(const CalendarBlock& block);  // 704 bytes
std::optional<CalendarBlock> readCalendarBlock(Bytes bytes);
Metafile calendarMetafile(const CalendarBlock& block, Size twips);
DataObject calendarData(const CalendarBlock& block);                // for placeEmbedded and giveToEmbedded
std::optional<CalendarBlock> calendarOf(const PageObject& object);  // none: it is no calendar

}  // namespace fv
