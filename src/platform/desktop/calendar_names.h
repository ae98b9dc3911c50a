// Months and weekdays in the user's language, as they stand above a calendar.
#pragma once

#include <string>

namespace fv {

std::string monthName(int month);  // from 1

enum class WeekdayName { Initial, Short, Whole };
std::string weekdayName(int weekday, WeekdayName form);  // 0 is Monday

}  // namespace fv
