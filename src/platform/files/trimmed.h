#pragma once

#include <string>

namespace fv {

// Without the blanks around it.
inline std::string trimmed(std::string text) {
  text.erase(text.find_last_not_of(' ') + 1);
  text.erase(0, text.find_first_not_of(' '));
  return text;
}

}  // namespace fv
