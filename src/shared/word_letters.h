// Where words and sentences end, for marks while one writes and for checks alike. Letters are those of stories.
#pragma once

#include <functional>
#include <string>
#include <string_view>

namespace fv {

bool isWordLetter(char letter);  // a letter or digit
bool isGap(char letter);         // blanks of all widths, tabs, ends of lines
bool isSeparator(char letter);   // parts words
std::string withoutOuterGaps(std::string_view text);
// That the text, which ends with ".", ends a sentence there: not so behind an abbreviation.
bool endsSentence(std::string_view text, const std::function<bool(std::string_view word)>& isRight);

}  // namespace fv
