#include "shared/error_reporter.h"

#include <utility>

#include "shared/ids.h"

namespace fv {

namespace {
std::function<void(int)>& catcher() {
  static std::function<void(int)> take;
  return take;
}
}  // namespace

void ReportInternalError(int code) {
  if (catcher()) catcher()(code);
}

void ReportInternalError(ErrorCode code) { ReportInternalError(numberOf(code)); }

ErrorCatcher::ErrorCatcher(std::function<void(int)> take) : previous_(std::exchange(catcher(), std::move(take))) {}

ErrorCatcher::~ErrorCatcher() { catcher() = std::move(previous_); }

}  // namespace fv
