// What the open template asks for: words, pictures, months, the colors of a Web site. Its own address list says so, and
// the answers go into it and onto its pages.
#pragma once

#include <string>
#include <vector>

namespace fv {

enum class DialogId : int;

struct TemplateChoice {
  std::size_t field = 0;  // of the template's list
  std::string prompt;
  std::string text;
  std::vector<std::string> offered;  // pictures, or color schemes
  int selected = 0;
  int months = 1, month = 0, year = 0;  // of calendars in a row: how many, and the first one; 0 is January
};

struct ChoicesOfPage {
  std::vector<TemplateChoice> all;
  std::size_t shown = 0;
};
ChoicesOfPage& choicesOn(DialogId page);
bool asksOn(DialogId page);
void forgetChoices();  // another template was opened

std::string pathOfOffered(const std::string& picture);

void fillInTemplate();

}  // namespace fv
