// The table of contents: each text in a style with a level is a heading and gets an entry.
#pragma once

#include <map>
#include <string>

#include "writing/lists/generated_lists.h"

namespace fv {

// Of the text styles that may make headings: from 1 on, 0 for none.
using HeadingLevels = std::map<std::string, int>;
HeadingLevels headingLevels();

// What it would hold, without its title.
std::vector<ListEntry> contentsEntries(const HeadingLevels& levels);

// With the levels, which the styles keep, in one undo step. Nothing changes unless it is built.
ListResult BuildTableOfContents(const ListChoices& choices, const HeadingLevels& levels);

}  // namespace fv
