// What the desktop does for the program: opens addresses, beeps, starts other programs.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace fv {

// A Web address or the path of a file, in the program that the user has chosen for it. No shell ever sees it.
bool openAddress(std::string_view address);
bool canOpenHtml();
void beep();
bool isDialogWaiting();  // for its answer, over a window of this program

bool isInstalled(const std::string& program);  // where the search path leads

struct ProcessState;

// Another program. It goes on when the handle is gone.
class Process {
 public:
  Process() = default;
  // The arguments go one by one, never through a shell. A name without "/" is looked for in the search path.
  static Process start(const std::string& program, const std::vector<std::string>& arguments,
                       const std::string& folder = {});

  explicit operator bool() const { return state_ != nullptr; }  // it was started
  bool isRunning() const;
  int exitCode() const;  // -1 while it runs and when a signal ended it
  void stop() const;

  // Both keep our own windows alive. False when the time is over.
  bool waitForEnd(int milliseconds) const;
  bool waitForIdle(int milliseconds) const;  // it has ended, or sleeps in three looks 100 ms apart

 private:
  std::shared_ptr<ProcessState> state_;
};

}  // namespace fv
