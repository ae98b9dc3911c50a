// A folder in the place of the samples, for tests that bring their own or must not meet those of the build.
#pragma once

#include <cstdlib>
#include <string>
#include <string_view>

#include "platform/files/files.h"
#include "test_folder.h"

namespace fv {

class TestSamples {
 public:
  explicit TestSamples(std::string_view settings = {}) {
    if (!settings.empty()) replaceWholeFile(folder_ / "settings", asBytes(settings));
    setenv("FV_SAMPLES", folder_.path().c_str(), 1);
  }
  ~TestSamples() { unsetenv("FV_SAMPLES"); }
  TestSamples(const TestSamples&) = delete;
  TestSamples& operator=(const TestSamples&) = delete;
  std::string operator/(const std::string& name) const { return folder_ / name; }

 private:
  TestFolder folder_;
};

}  // namespace fv
