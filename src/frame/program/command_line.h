// What the user asks for when the program is started: fv [web | paper] [acceptapps] [FILE].
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "platform/desktop/windows/window.h"
#include "shared/publishing_mode.h"

namespace fv {

struct StartOptions {
  std::optional<PublishingMode> mode;  // none: that of the last time
  bool acceptAddOns = false;
  std::string file;  // absolute
  ShowState show = ShowState::Normal;
};

// The folder for settings has been taken off the arguments already.
StartOptions ParseCommandLine(const std::vector<std::string>& arguments);

}  // namespace fv
