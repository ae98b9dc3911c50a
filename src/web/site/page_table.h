// The cells of a Web page in one table without lines, whose rows and columns begin and end where they do.
#pragma once

#include <functional>
#include <string>
#include <vector>

namespace fv {

struct HtmlExportItem;

// The items are sorted and share no pixel. Of each, `contentOf` gives the lines within its cell. The table is at least
// so many pixels wide.
std::string HtmlWritePageTable(const std::vector<HtmlExportItem>& items,
                               const std::function<std::string(const HtmlExportItem&)>& contentOf, int leastWidth = 0);

}  // namespace fv
