// An empty folder in the place of the samples, for tests that must not meet those of the build.
#pragma once

#include <cstdlib>

#include "test_folder.h"

namespace fv {

class TestSamples {
 public:
  TestSamples() { setenv("FV_SAMPLES", folder_.path().c_str(), 1); }
  ~TestSamples() { unsetenv("FV_SAMPLES"); }
  TestSamples(const TestSamples&) = delete;
  TestSamples& operator=(const TestSamples&) = delete;

 private:
  TestFolder folder_;
};

}  // namespace fv
