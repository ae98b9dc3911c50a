// Page numbers as readers see them: arabic, roman or letters, counted from the publication's first number.
#pragma once

#include <string>

#include "model/types.h"

namespace fv {

struct PageTable;
struct Publication;

int DisplayPageNumber(const Publication& publication, PageNumber page);
std::string FormatPageNumber(int number, std::uint16_t style);
std::string FormatPageNumberText(const PageTable& table, int number);  // in the style of its pages
std::string FormatPageNumberOfSlot(const Publication& publication, PageSlot slot);
std::string FormatRomanNumber(int number);

}  // namespace fv
