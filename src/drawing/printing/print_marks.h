// What stands around the pages on a printed sheet.
#pragma once

#include <string_view>

#include "platform/graphics/fonts/letter_line.h"

namespace fv {

// How far what runs off the pages may reach: where the marks begin, or dark pictures would hide them.
RectF upToMarks(const Surface& surface, const RectF& pages);

// All round a rectangle of device pixels.
void DrawPrinterMarks(Surface& surface, const RectF& pages);       // where the sheet is to be cut
void DrawRegistrationMarks(Surface& surface, const RectF& pages);  // by which plates are laid over each other
void drawSheetText(Surface& surface, const RectF& pages, std::string_view text);

// To be drawn anywhere on the sheet; the height of its letters.
LetterLine sheetLine(const Surface& surface, std::string_view text, double points);

}  // namespace fv
