// A column of text with its tags.
#pragma once

#include <string>

namespace fv {

struct HtmlExportItem;
struct SiteFiles;

std::string HtmlWriteParagraphs(const HtmlExportItem& text, SiteFiles& files);

}  // namespace fv
