// Stories of older versions, and of files that have other fonts.
#pragma once

#include <vector>

#include "docfile/records/record_upgrades.h"
#include "model/objects/objects.h"
#include "text/stories/story_codes.h"

namespace fv {

// Rewrites the codes of a story as they are written now, and names its fonts by those of the open publication.
void UpgradeStoryCodes(PageObject& text, const SourceFile& source);

// Patterns had other numbers before version 26, also in the attributes of objects.
StoryWord patternOf(StoryWord old);

// The number of the same font as this system has it, for one that belonged to a printer.
FontId UpgradeFontCode(FontId font);
// The font of the open publication that stands for one of the file; the number itself when the file brings no fonts.
FontId MapStoredFontCode(FontId font, const SourceFile& source);

}  // namespace fv
