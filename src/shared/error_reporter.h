// Reports a broken promise inside the program: the user sees its number, and the work goes on.
#pragma once

#include <functional>

namespace fv {

enum class ErrorCode : int;

void ReportInternalError(ErrorCode code);
void ReportInternalError(int code);

// Takes the reports in place of the box while it lives; tests read the codes.
class ErrorCatcher {
 public:
  explicit ErrorCatcher(std::function<void(int)> take);
  ~ErrorCatcher();
  ErrorCatcher(const ErrorCatcher&) = delete;
  ErrorCatcher& operator=(const ErrorCatcher&) = delete;

 private:
  std::function<void(int)> previous_;
};

}  // namespace fv
