// Stories of older versions, and of files that have other fonts.
#pragma once

#include <string>

#include "docfile/record_upgrades.h"
#include "text/text_state.h"

namespace fv {

// Rewrites the codes of a story as they are written now, and names its fonts by those of the open publication.
void UpgradeStoryCodes(PageObject& text, const SourceFile& source);
// The same for some words from the cursor on.
void UpgradeStoryCodes(TextState& state, const SourceFile& source, int words);

// Another number for a font that belonged to a printer.
void UpgradeFontCode(TextState& state);
void SetStoryDefaultFont(PageObject* text, const std::string& face);
// The font of the publication that stands for one of the file; the number itself when the file has no fonts of its own.
FontId MapStoredFontCode(FontId font, const SourceFile& source);

}  // namespace fv
