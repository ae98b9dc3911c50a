// What is done once a minute: saving a publication that has changed, and a tip from time to time. Both wait for a
// moment when the user is not busy.
#pragma once

#include <functional>

namespace fv {

struct MinuteWork {
  int minutesSinceSave = 0;
  bool saveDue = false;
  bool saving = false;
  int minutesToTip = 15;
  bool tipDue = false;
  std::function<unsigned()> random;  // none: by chance
};
MinuteWork& minuteWork();

void startMinuteTimer();
void resetAutosave();  // another publication is open

bool IsAutosaveMoment();
bool RunAutosave();  // true: it was saved, or nothing had changed
bool IsTipMoment();
void ShowTimedTip();

}  // namespace fv
