// Words that the program's dictionaries don't know.
#pragma once

#include <vector>

#include "storyeditor/editor.h"

namespace fv::storyeditor {

// Around a place; empty between words. Index marks inside a word belong to it.
Range wordAround(const StoryText& story, Place place);
std::string wordText(const StoryText& story, const Range& word);

// Those that begin or go on in a line, but for the one that is being typed.
std::vector<Range> misspeltWords(Editor& editor, const Line& line);
std::optional<Range> misspeltWordAt(Editor& editor, Place place);

}  // namespace fv::storyeditor
