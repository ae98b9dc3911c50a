#include "platform/desktop/calendar_names.h"

#include <QLocale>

#include "platform/graphics/pixels/qt_values.h"

namespace fv {

// Many languages write these names with a small letter within a sentence, and short ones with a point.
static std::string asHeading(QString name) {
  if (name.endsWith('.')) name.chop(1);
  return fromQt(QLocale::system().toUpper(name.left(1)) + name.mid(1));
}

std::string monthName(int month) { return asHeading(QLocale::system().standaloneMonthName(month)); }

std::string weekdayName(int weekday, WeekdayName form) {
  const QLocale::FormatType format = form == WeekdayName::Whole   ? QLocale::LongFormat
                                     : form == WeekdayName::Short ? QLocale::ShortFormat
                                                                  : QLocale::NarrowFormat;
  return asHeading(QLocale::system().standaloneDayName(weekday + 1, format));
}

int firstDayOfWeek() { return QLocale::system().firstDayOfWeek() - Qt::Monday; }

}  // namespace fv
