// Stretches of letters that look alike. Letters and spaces are counted from the start of their text, so that a stretch
// is found again after codes between them came or went.
#pragma once

#include <vector>

#include "text/stories/attribute_changes.h"

namespace fv {

struct LetterRun {
  PageObject* text = nullptr;
  int first = 0;
  int end = 0;  // without letters where a paragraph ends that began in the text before
  bool endsParagraph = false;
  TextAttributes attributes;
};
std::vector<LetterRun> letterRuns(PageObject* text);

TextAttributes lookNow(const LetterRun& run);  // of its first letter
void setOnLetters(const LetterRun& run, StoryCode code, const CodeArguments& value);

}  // namespace fv
