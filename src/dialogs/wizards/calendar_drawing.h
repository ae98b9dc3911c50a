// How a calendar looks, on screen and paper alike.
#pragma once

#include <optional>

#include "platform/graphics/metafiles/metafile_records.h"

namespace fv {

struct CalendarBlock;

// The picture lies across its top.
Metafile drawCalendar(const CalendarBlock& block, Size twips, const std::optional<Metafile>& picture);

}  // namespace fv
