#include "shared/clipart_browser.h"

#include <algorithm>

#include "platform/files/folders.h"
#include "shared/paths.h"
#include "shared/settings.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

std::string clipartBrowserPath() {
  std::string path = ReadSetting("Directories", LoadStringRes(StringId::KeyClipartBrowser));
  if (!path.empty() && path.find('/') == std::string::npos) path = joinPath(ProgramFolder(), path);
  return fileExists(path) ? path : std::string();
}

bool HasClipartBrowser() { return !clipartBrowserPath().empty(); }

// Fields count from 1; a missing one is empty.
static std::string fieldOf(std::string_view text, int number) {
  while (--number > 0) {
    const std::size_t end = text.find(';');
    if (end == std::string_view::npos) return {};
    text.remove_prefix(end + 1);
  }
  return std::string(text.substr(0, text.find(';')));
}

std::vector<ClipartGallery> clipartGalleries() {
  constexpr std::size_t MostGalleries = 10;
  const std::string_view section = LoadStringRes(StringId::KeyCommonGalleryCDNames);
  std::vector<std::string> names = SettingNames(section);
  names.resize(std::min(names.size(), MostGalleries));

  std::vector<ClipartGallery> galleries;
  for (std::string& name : names) {
    const std::string fields = ReadSetting(section, name);
    galleries.push_back({std::move(name), fieldOf(fields, 3), fieldOf(fields, 4)});
  }
  return galleries;
}

}  // namespace fv
