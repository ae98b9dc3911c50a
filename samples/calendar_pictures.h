// Pictures that lie across the top of calendars.
#pragma once

#include <string>

namespace fv::samples {

bool makeCalendarPictures(const std::string&, const std::string& folder);

}  // namespace fv::samples
