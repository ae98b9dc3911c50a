// What the user chose for the table of contents and for the index last, as it is kept between runs.
#pragma once

#include <string>

namespace fv {

enum class GeneratedList { Contents, Index };

enum class ListTarget {
  SelectedFrames,
  CurrentList,  // in the place of the one that there is
  Start,        // these two on blank pages of the publication
  End,
};

struct ListChoices {
  ListTarget place = ListTarget::End;  // to begin with, the blank page that was chosen last
  bool hasTitle = false;
  std::string title;            // UTF-8; empty until the user has chosen one
  bool pageNumbers = true;      // only the table of contents can do without
  bool rightAligned = true;     // only those of the index can stand right behind their entry
  bool letterHeadings = false;  // in the index, where the next letter begins
  char leader = ' ';            // in front of numbers on the right, a letter of stories; a blank for none
};
ListChoices listChoices(GeneratedList list);
void keepListChoices(GeneratedList list, const ListChoices& choices);

}  // namespace fv
