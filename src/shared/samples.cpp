#include "shared/samples.h"

#include <cstdlib>

#include "platform/files/folders.h"
#include "shared/paths.h"
#include "shared/settings.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

std::string samplesFolder() {
  const char* chosen = std::getenv("FV_SAMPLES");  // for tests that bring their own
  return chosen ? std::string(chosen) : GetPathDirectory(programFilePath()) + "samples";
}

std::string sampleFile(std::string_view path) {
  return path.starts_with('/') ? std::string(path) : joinPath(samplesFolder(), path);
}

std::string sampleFolder(std::string_view directoryKey) {
  const std::string section(LoadStringRes(StringId::KeyDirectories));
  std::string folder = ReadSetting(section, directoryKey);
  // A user who began before the samples came has kept an empty value.
  if (folder.empty())
    folder = ReadSetting(std::string(LoadStringRes(StringId::ProductKey)) + "\\" + section, directoryKey);
  if (folder.empty()) return {};
  folder = sampleFile(folder);
  return folderExists(folder) ? folder : std::string();
}

}  // namespace fv
