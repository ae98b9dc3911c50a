#include "model/pages/page_numbers.h"

#include <string_view>

#include "model/publication.h"

namespace fv {

int DisplayPageNumber(const Publication& publication, PageNumber page) {
  const int first = publication.firstPageNumber;
  return first == 0 ? page.value : page.value + first - 1;
}

// Up to 4999; thousands have no letters for five and ten.
std::string FormatRomanNumber(int number) {
  static constexpr std::string_view Letters = "IVXLCDM";
  const std::string digits = std::to_string(number);
  std::string text;
  for (std::size_t i = 0; i < digits.size(); ++i) {
    const std::size_t place = 2 * (digits.size() - 1 - i);
    const int digit = digits[i] - '0';
    if (place >= Letters.size()) continue;
    const char one = Letters[place];
    if (place + 2 >= Letters.size()) {
      text.append(std::size_t(digit), one);
    } else if (digit % 5 == 4) {
      text += one;
      text += Letters[place + (digit == 9 ? 2 : 1)];
    } else {
      if (digit >= 5) text += Letters[place + 1];
      text.append(std::size_t(digit % 5), one);
    }
  }
  return text;
}

std::string FormatPageNumber(int number, std::uint16_t style) {
  const bool negative = number < 0;
  const unsigned value = negative ? 0u - unsigned(number) : unsigned(number);
  std::string text;
  if ((style & PageFlags::Roman) && value <= 4999) {
    text = value ? FormatRomanNumber(int(value)) : "";
  } else if ((style & PageFlags::Alphabetic) && value <= 52) {
    text.assign((value + 25) / 26, char('A' + (value + 25) % 26));
  } else {
    text = std::to_string(value);
  }
  if (!(style & PageFlags::UpperCase)) {
    for (char& letter : text) letter = letter >= 'A' && letter <= 'Z' ? char(letter - 'A' + 'a') : letter;
  }
  return negative ? "-" + text : text;
}

std::string FormatPageNumberText(const PageTable& table, int number) {
  if (number == 0) return "0";
  const Page* page = table.at(PageIndexFromNumber(table, PageNumber(1)));
  return FormatPageNumber(number, page ? page->flags & PageFlags::NumberStyle : 0);
}

std::string FormatPageNumberOfSlot(const Publication& publication, PageSlot slot) {
  const PageNumber page = PageNumberFromIndex(publication.pages, slot);
  return page.value < 1 ? "#" : FormatPageNumberText(publication.pages, DisplayPageNumber(publication, page));
}

}  // namespace fv
