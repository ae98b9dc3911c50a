// What is done once a minute: saving a publication that has changed, and a tip from time to time. Both wait for a
// moment when the user is not busy. A publication is also saved at the first pause after a change.
#pragma once

#include <cstdint>
#include <functional>

namespace fv {

struct MinuteWork {
  int minutesSinceSave = 0;
  bool saveDue = false;
  bool saving = false;
  std::uint32_t keys = 0;  // pressed so far
  std::uint32_t changesSeen = 0, changesSaved = 0;
  std::int64_t changedAt = 0;  // milliseconds of the clock
  int minutesToTip = 15;
  bool tipDue = false;
  std::function<unsigned()> random;  // none: by chance
};
MinuteWork& minuteWork();

void startMinuteTimer();
void resetAutosave();  // another publication is open

bool isAutosaveWanted();
bool isPauseAfterChange();  // asked each PauseLook
inline constexpr int PauseLook = 5000;
bool IsAutosaveMoment();
bool RunAutosave();  // true: it was saved, or nothing had changed
bool IsTipMoment();
void ShowTimedTip();

}  // namespace fv
