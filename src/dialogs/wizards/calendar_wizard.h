// The Calendar Wizard asks for the month and its looks.
#pragma once

#include <optional>

#include "platform/graphics/types.h"

namespace fv {

struct CalendarBlock;

// Begins with this one, for a place of that size in twips. None: the user gave up.
std::optional<CalendarBlock> askForCalendar(const CalendarBlock& start, Size place);
CalendarBlock newCalendar();  // this month, with what the wizard was told last

void registerCalendarWizard();

}  // namespace fv
