// How far a long operation has come, shown on the status line. Inner operations move nothing: the outer one knows its
// own length.
#pragma once

namespace fv {

enum class StringId : int;

inline constexpr int UnknownSteps = -1;

void BeginProgress(StringId prompt, int steps);
void SetProgress(int percent);  // 0 to 100; below 0: that many steps further
void SetProgressSteps(int remaining);
void EndProgress();

bool isProgressRunning();
int progressPosition();  // 0 to 10000

// At once, or when the operation that runs has ended.
void sayInStatusLine(StringId text);

// One operation, ended on every way out.
class ProgressScope {
 public:
  explicit ProgressScope(StringId prompt, int steps = UnknownSteps) { BeginProgress(prompt, steps); }
  ~ProgressScope() { EndProgress(); }
  ProgressScope(const ProgressScope&) = delete;
  ProgressScope& operator=(const ProgressScope&) = delete;
};

}  // namespace fv
