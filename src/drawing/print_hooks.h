// What a print job asks of those who show how far it is, and of those who have letters to many people printed. Filled
// when the program starts; without them it runs alone.
#pragma once

#include <string>

#include "model/types.h"
#include "shared/hook.h"

namespace fv {

struct PrintHooks {
  Hook<void(PageNumber page, int plate, int plates)> progress;  // without separations no plates
  Hook<bool()> cancelled;                                       // runs waiting events
  Hook<void()> beforePages;                                     // their texts may change for the last time
  Hook<bool()> stopBeforePages;                                 // the user wants to mend one of their lists first
  Hook<std::string(bool pdf)> chooseFile;                       // where to print to; empty: nowhere

  // The pages are printed once for each record. The second brings their fields up to date for one and gives its number,
  // or that of a later one that the user wants instead; the number of records when he wants no more. -1 tells that the
  // letters are done.
  Hook<int()> mergeRecords;  // 0: no letters
  Hook<int(int record)> mergeRecord;
};
PrintHooks& printHooks();

}  // namespace fv
