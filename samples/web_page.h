// The pages of help and tours, for any Web browser: one look, light and dark.
#pragma once

#include <functional>
#include <string>
#include <string_view>

namespace fv::samples {

std::string escaped(std::string_view text);  // for the text and the attributes of a page

// A text with the codes of the guide. The folder is the way to the help pages, where the pictures of buttons lie; the
// address is where a link with that number leads.
std::string htmlOf(std::string_view text, std::string_view folder = {},
                   const std::function<std::string(int target)>& address = {});

std::string wordsOf(std::string_view text);  // without its codes

struct WebPage {
  std::string title;
  std::string body;    // behind the title
  std::string folder;  // the way to the help pages; empty: this is one of them
};
// False, with a line on the error output, when the file cannot be written.
bool writePage(const std::string& path, const WebPage& page);

}  // namespace fv::samples
