#include "frame/program/command_line.h"

#include <filesystem>

#include "shared/strings.h"

namespace fv {

StartOptions ParseCommandLine(const std::vector<std::string>& arguments) {
  StartOptions options;
  for (const std::string& argument : arguments) {
    if (sameText(argument, "web")) {
      options.mode = PublishingMode::Web;
    } else if (sameText(argument, "paper")) {
      options.mode = PublishingMode::Paper;
    } else if (sameText(argument, "acceptapps")) {
      options.acceptAddOns = true;
    } else {
      std::error_code error;  // of a current folder that is gone: the name then stays as it was typed
      const std::filesystem::path file = std::filesystem::absolute(argument, error);
      options.file = error ? argument : file.lexically_normal().string();
      break;
    }
  }
  return options;
}

}  // namespace fv
