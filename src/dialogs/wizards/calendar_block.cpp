#include "dialogs/wizards/calendar_block.h"

#include "dialogs/wizards/calendar_drawing.h"
#include "dialogs/wizards/calendar_styles.h"
#include "exchange/embedded/embedded_objects.h"
#include "shared/record_layout.h"
#include "shared/storages.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

namespace {

constexpr std::size_t FaceWidth = 32;

constexpr auto faces(std::size_t offset) {
  using Faces = decltype(CalendarBlock::faces);
  return stored::Field{offset, std::tuple_size_v<Faces> * FaceWidth,
                       [](const std::uint8_t* from, CalendarBlock& block) {
                         for (std::string& face : block.faces) {
                           face = stored::loadText({from, FaceWidth});
                           from += FaceWidth;
                         }
                       },
                       [](std::uint8_t* to, const CalendarBlock& block) {
                         for (const std::string& face : block.faces) {
                           stored::storeText({to, FaceWidth}, face);
                           to += FaceWidth;
                         }
                       }};
}

constexpr int LastWeekday = 6, LastForm = 2, WidestLine = 1440;
constexpr std::uint32_t Complete = 0x0001FFFF;  // all that the wizard asks for is there

constexpr auto blockLayout = layout<CalendarBlock>(
    704, field(0, &CalendarBlock::month), field(4, &CalendarBlock::day), field(8, &CalendarBlock::year),
    ranged(12, &CalendarBlock::firstWeekday, 0, LastWeekday), ranged(16, &CalendarBlock::dayNames, 0, LastForm),
    field<std::int32_t>(20, &CalendarBlock::roomToWrite), ranged(24, &CalendarBlock::grid, 0, LastForm),
    path(28, 520, &CalendarBlock::picture), faces(548), field(644, &CalendarBlock::colors),
    ranged(664, &CalendarBlock::lineWeight, 0, WidestLine), written(668, Complete),
    text(672, 32, &CalendarBlock::style));

}  // namespace

std::vector<std::uint8_t> writeCalendarBlock(const CalendarBlock& block) { return blockLayout.image(block); }

std::optional<CalendarBlock> readCalendarBlock(Bytes bytes) {
  static constexpr int LastMonth = 11;
  CalendarBlock block;
  const bool isRead = blockLayout.read(bytes, block);
  const bool isMonth =
      block.month >= 0 && block.month <= LastMonth && block.year > 0 && block.year <= CalendarBlock::LastYear;
  return isRead && isMonth ? std::optional(block) : std::nullopt;
}

Metafile calendarMetafile(const CalendarBlock& block, Size twips) {
  return drawCalendar(block, twips, readMetafile(calendarPicture(block.picture)));
}

DataObject calendarData(const CalendarBlock& block) {
  DataObject data;
  data.add(CalendarFormat, writeCalendarBlock(block));
  return data;
}

std::optional<CalendarBlock> calendarOf(const PageObject& object) {
  const Storage storage = embeddedStorage(object);
  std::vector<std::uint8_t> bytes;
  if (embeddedClassId(storage) != LoadStringRes(StringId::MondelioDocument)) return std::nullopt;
  return readWholeStream(storage, CalendarFormat, bytes) == FileError::None ? readCalendarBlock(bytes) : std::nullopt;
}

}  // namespace fv
