// What the texts of the help pages say, as parts of Web pages. Each file is a page, and begins with its title behind
// "#", unless the guide has a page of that name. Then follow topics:
//
//   = Frame Setup
//   @ Page menu, Frame Setup              where it is found
//   ? margins of a frame, gutters         what else it stands under in the index
//   Says how large the selected frame is. A paragraph; a blank line ends it.
//   - Gap: the room between two columns.
//
// with the codes of the guide in all texts.
#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace fv::samples {

struct HelpTopic {
  std::string title;
  std::string place;  // on its page
  std::vector<std::string> terms;
  std::string html;                                           // below the title
  std::string about;                                          // the first paragraph, without codes
  std::vector<std::pair<std::string, std::string>> controls;  // what it says of each
};

struct HelpPage {
  std::string name;  // of its file, without the ending
  std::string title;
  std::string html;  // above the first topic
  std::vector<HelpTopic> topics;
};

// "Moving, sizing, rotating" is "moving-sizing-rotating".
std::string placeName(std::string_view title);

// Those of the guide, in its order, then the others; with what the files of the folder add.
std::vector<HelpPage> readHelpPages(const std::string& folder);

}  // namespace fv::samples
