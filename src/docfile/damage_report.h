// Tells the user once of all that could not be read.
#pragma once

namespace fv {

enum class Damage {
  Spared,  // what could not be read stays in the file when it is saved, or nothing but an order was lost
  Lost,    // the next save writes the file without it
};

// The box comes when the outermost of these ends.
class DamageReport {
 public:
  DamageReport();
  ~DamageReport();
  DamageReport(const DamageReport&) = delete;
  DamageReport& operator=(const DamageReport&) = delete;

  static void note(Damage damage = Damage::Lost);  // while one lives
  static void drop();                              // there will be nothing to tell
  static bool isLost();                            // any of it
};

}  // namespace fv
