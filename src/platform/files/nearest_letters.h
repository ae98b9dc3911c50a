// Texts of all the world in the letters of the code page.
#pragma once

#include <string>
#include <string_view>

namespace fv {

struct NearestText {
  std::string codes;
  int missing = 0;  // characters that nothing can stand for
  int changed = 0;  // letters that lost an accent or a stroke, as in names
};
// A letter that the page lacks becomes the nearest one, as "Ł" becomes "L"; one without becomes what is given instead.
NearestText nearestText(std::u32string_view characters, std::string_view instead = {});

// Letters of the page as they are sorted: capitals without accents.
std::string sortingLetters(std::string_view codes);

}  // namespace fv
