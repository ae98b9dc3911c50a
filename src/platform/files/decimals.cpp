#include "platform/files/decimals.h"

#include <charconv>
#include <cmath>

namespace fv {

void appendNumber(std::string& text, double value, int places) {
  if (!std::isfinite(value)) value = 0;
  char digits[330];
  char* end = std::to_chars(digits, std::end(digits), value, std::chars_format::fixed, places).ptr;
  if (places > 0) {
    while (end[-1] == '0') --end;
    if (end[-1] == '.') --end;
  }
  char* start = digits;
  if (end - start == 2 && start[0] == '-' && start[1] == '0') ++start;
  text.append(start, end);
}

}  // namespace fv
