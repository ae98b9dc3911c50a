// Which lists of addresses there are: the one that letters are printed for, which belongs to the program, and those
// that a publication carries in its file. Text fields name a list and a field by their numbers.
#pragma once

#include "docfile/addresses/address_list.h"
#include "model/types.h"

namespace fv {

struct Publication;

// None when there is no such list. One of the publication is read when it is first asked for.
AddressList* GetAddressList(Publication* publication, int list);
AddressList& EnsureAddressList(Publication& publication, int list);  // an empty one when there is none
void DeleteAddressList(Publication* publication, int list);

// ---- While letters are printed, each for another record

struct MergeRun {
  bool on = false;
  bool asks = false;  // which letters the user wants
  int record = -1;
  std::set<int> chosen;   // so far
  bool hasAsked = false;  // further copies and files get the same letters
};
MergeRun& mergeRun();

}  // namespace fv
