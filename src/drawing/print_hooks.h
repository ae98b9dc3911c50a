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
  Hook<std::string(bool pdf)> chooseFile;                       // where to print to; empty: nowhere

  // The pages are printed once for each record. The second makes its number the present one and brings the fields of
  // the pages up to date; false leaves it out, and -1 tells that the job is done.
  Hook<int()> mergeRecords;  // 0: no letters
  Hook<bool(int record)> mergeRecord;
};
PrintHooks& printHooks();

}  // namespace fv
