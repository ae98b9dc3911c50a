// Hyperlinks inside a story: code 158 with the number of the record, and with 0xFFFF where the link ends.
#pragma once

#include <vector>

#include "model/stories/hyperlinks.h"

namespace fv {

enum class StoryLinkScan { Refresh = 2, Count = 3 };
int ScanStoryHyperlinks(PageObject* text, StoryLinkScan mode);
int DuplicateStoryHyperlinks(PageObject* text);
std::vector<std::uint16_t> GetStoryHyperlinkIds(const PageObject* text);
void DeleteStoryHyperlinks(PageObject* text);
void RemapStoryHyperlinks(PageObject* text, const HyperlinkTable& from);
void RemoveStoryLink(PageObject* text, int id);
bool leadAlike(HyperlinkTable& links, int link, int other);  // two records, or none at all

}  // namespace fv
