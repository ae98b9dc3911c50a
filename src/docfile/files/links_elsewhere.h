// Files elsewhere on this machine that a publication names. Whoever has made it may want to have them, so they are
// shown only when the user has linked them or agrees.
#pragma once

#include <set>
#include <string>

#include "docfile/streams/font_streams.h"

namespace fv {

struct Publication;
struct ReadPortfolio;

// With each save of a publication, or of the designs in it.
void noteKnownLinks(Publication& publication, HyperlinkOwner owner);
// While it is opened, before anything is read from there.
void askAboutLinksElsewhere(Publication& publication);
void askAboutLinksOfDesigns(ReadPortfolio& portfolio, const std::string& folder, Publication& publication);
// To see what of them is there. Nobody is asked when that is nothing.
bool userAgreesTo(const std::set<std::string>& links);

}  // namespace fv
