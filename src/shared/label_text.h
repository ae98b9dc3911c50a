#pragma once

#include <string>
#include <string_view>

namespace fv {

// For labels, buttons and menus, where "&" marks the letter behind it: as it is, with no letter marked.
inline std::string labelText(std::string_view text) {
  std::string label;
  for (const char letter : text) label.append(letter == '&' ? 2 : 1, letter);
  return label;
}

}  // namespace fv
