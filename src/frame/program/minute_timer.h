// What is done once a minute: saving a publication that has changed, and a tip from time to time. Both wait for a
// moment when the user is not busy. What has changed is also saved after half a minute.
#pragma once

#include <cstdint>
#include <functional>

namespace fv {

struct MinuteWork {
  int minutesSinceSave = 0;
  bool saveDue = false;
  bool saving = false;
  std::uint32_t keys = 0;  // pressed so far
  std::uint32_t changesSaved = 0;
  std::int64_t safeAt = 0;  // milliseconds of the clock: nothing had changed, or it was saved
  int minutesToTip = 15;
  bool tipDue = false;
  std::function<unsigned()> random;  // none: by chance
};
MinuteWork& minuteWork();

void startMinuteTimer();
void resetAutosave();  // another publication is open

bool isAutosaveWanted();
bool isWorkAtRisk();  // asked each WorkLook
inline constexpr int WorkLook = 5000;
bool IsAutosaveMoment();
bool RunAutosave();  // true: it was saved, or nothing had changed
bool IsTipMoment();
void ShowTimedTip();

}  // namespace fv
