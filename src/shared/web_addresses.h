#pragma once

#include <string>
#include <string_view>

namespace fv {

// Not one that browsers run as a program, which could do all that the visitor of a page may.
bool isHarmlessAddress(std::string_view address);

// "http://club.org/news" of "club.org/news", as people write it; of "news.html" itself. Empty when nothing was entered
// that a page may lead to.
std::string completeWebAddress(std::string text);

}  // namespace fv
