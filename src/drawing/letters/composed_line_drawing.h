// One composed line of a story, with its bullet or number, its dropped capital, tab leaders and hyphen.
#pragma once

#include "drawing/letters/character_runs.h"
#include "text/lines/line_records.h"

namespace fv {

// The line's number counts from 1; its baseline lies so many twips below that of the text's first line.
void DrawStoryLine(CharacterRuns& runs, TextState& state, int number, const LineRecord& line, std::int32_t baseline);

}  // namespace fv
