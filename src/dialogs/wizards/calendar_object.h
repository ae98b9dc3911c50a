// Calendars on the page: embedded objects of this program's own, drawn anew for each size.
#pragma once

namespace fv {

void registerCalendars();

}  // namespace fv
