// Tells the user once of all that could not be read.
#pragma once

namespace fv {

// The box comes when the outermost of these ends.
class DamageReport {
 public:
  DamageReport();
  ~DamageReport();
  DamageReport(const DamageReport&) = delete;
  DamageReport& operator=(const DamageReport&) = delete;

  static void note();  // while one lives
  static void drop();  // there will be nothing to tell
  static bool isNoted();
};

}  // namespace fv
