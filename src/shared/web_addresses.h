#pragma once

#include <string>

namespace fv {

// "http://club.org/news" of "club.org/news", as people write it; of "news.html" itself. Empty when nothing was entered.
std::string completeWebAddress(std::string text);

}  // namespace fv
