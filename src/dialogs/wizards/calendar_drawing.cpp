#include "dialogs/wizards/calendar_drawing.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <string>
#include <vector>

#include "dialogs/wizards/calendar_block.h"
#include "platform/desktop/calendar_names.h"
#include "platform/graphics/fonts/letter_line.h"
#include "platform/graphics/metafiles/metafile_player.h"
#include "platform/graphics/metafiles/metafile_recorder.h"
#include "shared/inches.h"

namespace fv {

namespace {

constexpr int DaysOfWeek = 7, MostWeeks = 6, Sunday = 6;
constexpr double HeightOfFigures = 0.73;  // against the size of their font

struct MonthDays {
  int before, count;  // days of its first week that belong to the month before
  int weeks() const { return (before + count + DaysOfWeek - 1) / DaysOfWeek; }
};

MonthDays daysOf(const CalendarBlock& block) {
  using namespace std::chrono;
  const year_month month{year(block.year), std::chrono::month(unsigned(block.month) + 1)};
  const int first = int(weekday(sys_days(month / 1)).iso_encoding()) - 1;
  return {(first - block.firstWeekday + DaysOfWeek) % DaysOfWeek, int(unsigned((month / last).day()))};
}

class CalendarSheet {
 public:
  CalendarSheet(const CalendarBlock& block, Size size)
      : block_(block),
        surface_(MetafileKind::Enhanced, size, TwipsPerInch),
        room_(0, 0, size.width, size.height),
        days_(daysOf(block)) {}

  Metafile draw(const std::optional<Metafile>& picture) {
    surface_.fillRect(room_, Brush::solid(color(Ground)));
    const double border = std::min(room_.width(), room_.height()) * 0.05;
    if (picture) drawPicture(*picture);
    // Without a ground of its own it lines up with what stands beside it.
    if (picture || block_.colors[Ground] != WhiteValue)
      room_ = {room_.left + border, room_.top + border, room_.right - border, room_.bottom - border};
    const double title = std::min(room_.width() * 0.1, room_.height() * 0.12);
    drawTitle(title);
    drawWeekdays(std::min({std::max(title * 0.38, SmallestNames), cellWidth() * 0.36, room_.height() * 0.15}));
    drawLines();
    drawDates();
    return surface_.finish();
  }

 private:
  enum Part { Title, Weekdays, Dates, Lines, Ground };
  static constexpr double SmallestNames = 130;  // twips

  Color color(Part part) const { return Color::fromValue(block_.colors[part]); }
  LetterLine letters(Part part, const std::string& text, double size, int weight = 400) const {
    return {text, {.family = block_.faces[part], .size = size, .weight = weight}};
  }

  // Days to write on begin at the left; so does all above them, unless boxes hold them.
  bool isFlushLeft() const { return block_.roomToWrite && block_.grid != CalendarBlock::Boxes; }
  double cellWidth() const { return room_.width() / DaysOfWeek; }
  double cellHeight() const { return room_.height() / days_.weeks(); }

  void drawPicture(const Metafile& picture) {
    static constexpr double MostOfHeight = 0.3;
    const Size size = picture.physicalSize();
    if (size.width <= 0 || size.height <= 0) return;
    const double height = room_.width() * size.height / size.width;
    const double shown = std::min(height, room_.height() * MostOfHeight), above = (height - shown) / 2;
    const int level = surface_.save();
    surface_.clipRect({room_.left, room_.top, room_.right, room_.top + shown}, ClipMode::Intersect);
    playMetafile(surface_, picture, {room_.left, room_.top - above, room_.right, room_.top - above + height});
    surface_.restore(level);
    room_.top += shown;
  }

  void drawTitle(double size) {
    const std::string month = monthName(block_.month + 1), year = ' ' + std::to_string(block_.year);
    const auto width = [&] { return letters(Title, month, size, 700).width() + letters(Title, year, size).width(); };
    size = std::min(size, size * room_.width() / width());
    const double left = isFlushLeft() ? room_.left : (room_.left + room_.right - width()) / 2;
    const double baseline = room_.top + size * HeightOfFigures;
    const LetterLine name = letters(Title, month, size, 700);
    name.draw(surface_, {left, baseline}, color(Title));
    letters(Title, year, size).draw(surface_, {left + name.width(), baseline}, color(Title));
    room_.top = baseline + size * 0.55;
  }

  // Shorter than wished where whole ones would become too small.
  std::vector<std::string> weekdayNames(double& size) const {
    static constexpr double Widest = 0.86;
    std::vector<std::string> names(DaysOfWeek);
    for (int form = block_.dayNames;; --form) {
      double width = 0;
      for (int i = 0; i < DaysOfWeek; ++i) {
        names[std::size_t(i)] = weekdayName((block_.firstWeekday + i) % DaysOfWeek, WeekdayName(form));
        width = std::max(width, letters(Weekdays, names[std::size_t(i)], size).width());
      }
      const double fits = std::min(1., cellWidth() * Widest / width);
      if (size * fits < SmallestNames && form > 0) continue;
      size *= fits;
      return names;
    }
  }

  void drawWeekdays(double size) {
    const double baseline = room_.top + size * HeightOfFigures, below = size * 0.6;
    const std::vector<std::string> names = weekdayNames(size);
    for (int i = 0; i < DaysOfWeek; ++i) {
      const LetterLine name = letters(Weekdays, names[std::size_t(i)], size);
      const double within = isFlushLeft() ? 0 : (cellWidth() - name.width()) / 2;
      name.draw(surface_, {room_.left + i * cellWidth() + within, baseline}, color(Weekdays));
    }
    room_.top = baseline + below;
  }

  void drawLines() {
    if (block_.grid == CalendarBlock::NoLines || block_.lineWeight <= 0) return;
    const double width = std::min(double(block_.lineWeight), cellWidth() / 40);
    const Brush brush = Brush::solid(color(Lines));
    const bool closed = block_.grid == CalendarBlock::Boxes || block_.roomToWrite;
    const auto along = [&](double from, double to, double part) { return from + (to - from - width) * part; };
    for (int week = 0; week < days_.weeks() + int(closed); ++week) {
      const double top = along(room_.top, room_.bottom, double(week) / days_.weeks());
      surface_.fillRect({room_.left, top, room_.right, top + width}, brush);
    }
    for (int day = 0; block_.grid == CalendarBlock::Boxes && day <= DaysOfWeek; ++day) {
      const double left = along(room_.left, room_.right, double(day) / DaysOfWeek);
      surface_.fillRect({left, room_.top, left + width, room_.bottom}, brush);
    }
  }

  // As large in each month, whatever the number of its weeks.
  double sizeOfDates() const {
    const double height = room_.height() / MostWeeks;
    return block_.roomToWrite ? std::min(cellWidth() * 0.22, height * 0.3)
                              : std::min(cellWidth() * 0.44, height * 0.58);
  }

  void drawDates() {
    const double size = sizeOfDates(), figures = size * HeightOfFigures;
    for (int day = 1; day <= days_.count; ++day) {
      const int cell = days_.before + day - 1, column = cell % DaysOfWeek;
      const double left = room_.left + column * cellWidth(), top = room_.top + cell / DaysOfWeek * cellHeight();
      const LetterLine date = letters(Dates, std::to_string(day), size);
      const PointF within = block_.roomToWrite ? PointF{isFlushLeft() ? 0 : size * 0.4, size * 0.4 + figures}
                                               : PointF{(cellWidth() - date.width()) / 2, (cellHeight() + figures) / 2};
      const bool isSunday = (block_.firstWeekday + column) % DaysOfWeek == Sunday;
      date.draw(surface_, {left + within.x, top + within.y}, color(isSunday ? Title : Dates));
    }
  }

  const CalendarBlock& block_;
  MetafileRecorder surface_;
  RectF room_;  // that is left
  const MonthDays days_;
};

}  // namespace

Metafile drawCalendar(const CalendarBlock& block, Size twips, const std::optional<Metafile>& picture) {
  return CalendarSheet(block, {std::max(twips.width, 1), std::max(twips.height, 1)}).draw(picture);
}

}  // namespace fv
