// Encapsulated PostScript goes to a printer that takes it as its file has it.
#pragma once

#include "drawing/object_drawers.h"
#include "drawing/printing/plates.h"
#include "model/picture_entries.h"

namespace fv {

bool isEps(PictureTypeCode type);
bool isEps(const PageObject& object);

// On that plate, or in its colors. False, and nothing printed, when its PostScript can't be read.
bool PlaceEpsObject(const DrawContext& context, PageObject& picture, const Plate& plate);

}  // namespace fv
