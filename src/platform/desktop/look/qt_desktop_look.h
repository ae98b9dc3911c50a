// What the desktop's settings service says of colors and motion. The toolkit's own palette stays light on some desktops
// that are dark.
#pragma once

#include <functional>

namespace fv {

struct DesktopLook {
  bool dark = false;
  bool highContrast = false;
  bool reducedMotion = false;
  friend bool operator==(const DesktopLook&, const DesktopLook&) = default;
};

// Asks without waiting. Told when the answer comes and after each change.
void watchDesktopLook(std::function<void()> changed);
const DesktopLook& desktopLook();  // what is known so far
// Takes an answer that has come in the meantime, so that the first window need not change under the user's eyes. True
// when it says something new.
bool takeDesktopLook();

// Whether windows may have round corners; where nobody blends them their corners are cut.
bool windowsBlend();

}  // namespace fv
