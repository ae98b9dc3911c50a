// Page numbers as readers see them: arabic, roman or letters, counted from the publication's first number.
#pragma once

#include <string>

#include "model/types.h"

namespace fv {

struct PageObject;

int DisplayPageNumber(PageNumber page);
std::string FormatPageNumber(int number, std::uint16_t style);
std::string FormatPageNumberText(int number);
std::string FormatPageNumberOfSlot(PageSlot slot);
std::string FormatRomanNumber(int number);

}  // namespace fv
