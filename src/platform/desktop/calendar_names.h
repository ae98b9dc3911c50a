// Months and weekdays as they stand above a calendar, in the user's language and order.
#pragma once

#include <string>

namespace fv {

std::string monthName(int month);  // from 1

enum class WeekdayName { Initial, Short, Whole };
std::string weekdayName(int weekday, WeekdayName form);  // 0 is Monday
int firstDayOfWeek();                                    // the same

}  // namespace fv
