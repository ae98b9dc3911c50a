// Areas of a picture that lead somewhere: hot spots, shapes and words.
#pragma once

#include <string>

namespace fv {

struct HtmlExportItem;
struct SiteFiles;

// One object that is linked as a whole needs none.
bool HtmlItemNeedsMap(const HtmlExportItem& picture);
// The lines between the tags of the map, the frontmost area first. Linked files come into the site.
std::string HtmlMapAreas(const HtmlExportItem& picture, SiteFiles& files);

}  // namespace fv
