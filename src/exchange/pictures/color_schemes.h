// Named sets of colors and background for a Web site.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace fv {

struct SiteSettings;

std::vector<std::string> schemeNames();
// Its picture and colors; the rest stays. False: there is no such scheme, and all stays.
bool LoadScheme(std::string_view name, SiteSettings& site);

}  // namespace fv
