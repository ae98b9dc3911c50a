// Looks of calendars that came along or that settings describe.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace fv {

struct CalendarBlock;

std::vector<std::string> calendarStyles();
// False: none is called so, or its text is damaged.
bool applyCalendarStyle(std::string_view name, CalendarBlock& block);
std::vector<std::uint8_t> calendarPicture(std::string_view name);  // a drawing; empty when it isn't there

}  // namespace fv
