#include "shared/disc_files.h"

#include <algorithm>

#include "platform/files/discs.h"
#include "platform/files/folders.h"
#include "shared/message_boxes.h"
#include "shared/paths.h"
#include "shared/samples.h"
#include "shared/settings.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

static std::string chosenDrive() { return ReadSetting("Directories", LoadStringRes(StringId::KeyCDDrive)); }

std::string discFolder() {
  const std::string chosen = chosenDrive();
  return chosen.empty() ? firstDisc() : chosen;
}

std::string findInAnyCase(const std::string& folder, std::string_view path) {
  std::string found = folder;
  while (!path.empty() && !found.empty()) {
    const std::size_t end = std::min(path.find('/'), path.size());
    const std::string_view name = path.substr(0, end);
    path.remove_prefix(std::min(end + 1, path.size()));
    if (name.empty()) continue;
    const std::vector<FileInfo> files = listFolder(found);
    const auto file = std::ranges::find_if(files, [&](const FileInfo& each) { return sameText(each.name, name); });
    found = file == files.end() ? std::string() : joinPath(found, file->name);
  }
  return found;
}

// "!:\\PHOTOS\\A.GIF" or "!/photos/a.gif"; the drive's letter stood in the place of the sign.
static std::string onDrive(std::string path) {
  std::ranges::replace(path, '\\', '/');
  const std::string disc = firstDisc(), inside = path.substr(path.starts_with("!:") ? 2 : 1);
  if (disc.empty()) return {};
  const std::string found = findInAnyCase(disc, inside);
  return found.empty() ? disc + (inside.starts_with('/') ? "" : "/") + inside : found;
}

static bool isOnDisc(const std::string& path) {
  const std::string chosen = chosenDrive();
  const bool ofChosen = !chosen.empty() && path.starts_with(chosen) &&
                        (chosen.ends_with('/') || path.size() == chosen.size() || path[chosen.size()] == '/');
  return ofChosen || !discOf(path).empty() || isOnAbsentDisc(path);
}

static std::string promptFor(StringId disc, int number) {
  if (disc == StringId::WrongPhotoDisc) return std::string(LoadStringRes(disc));
  std::string key(LoadStringRes(disc));
  if (number != 0) key += std::to_string(number);
  return formatText(StringId::WrongDisc,
                    {ReadSetting(LoadStringRes(StringId::KeyMisc), key, LoadStringRes(StringId::ProgramDiscName))});
}

DiscAnswer EnsureFileOnCd(std::string& path, StringId disc, int number) {
  if (path.starts_with('!')) path = onDrive(path);
  if (path.empty()) return DiscAnswer::Missing;
  path = sampleFile(path);
  const auto isThere = [&path] { return fileExists(path) || folderExists(path); };
  if (isThere()) return DiscAnswer::Reachable;
  if (!isOnDisc(path)) return DiscAnswer::Missing;
  const std::string prompt = promptFor(disc, number);
  while (!isThere()) {
    if (ShowMessageBox(prompt, BoxRetryCancel | BoxWarning) != BoxAnswer::Retry) return DiscAnswer::GivenUp;
  }
  return DiscAnswer::Reachable;
}

DiscAnswer EnsureFileOnCd(std::string& path) { return EnsureFileOnCd(path, StringId::KeyProgramCD); }

DiscAnswer EnsureSettingPathOnCd(StringId key) {
  const StringId section =
      key == StringId::KeyPaperBackgroundsDir ? StringId::KeyCommonPaperBackgrounds : StringId::KeyDirectories;
  std::string path = ReadSetting(LoadStringRes(section), LoadStringRes(key));
  return EnsureFileOnCd(path);
}

}  // namespace fv
