#include "bars/bar_file.h"

#include <array>

#include "bars/bar_items.h"
#include "bars/first_bars.h"
#include "model/view_words.h"
#include "platform/files/compound_file.h"
#include "shared/message_boxes.h"
#include "shared/paths.h"
#include "shared/settings.h"
#include "shared/storages.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

namespace {

constexpr StorageMode Reading{.write = false, .shared = true};  // other windows may start or end just now

struct StreamNames {
  std::string_view own, instead;  // the second while the first doesn't exist
};
StreamNames streamsOf(BarOwner owner) {
  const bool web = viewWords().webPublishing();
  if (owner == BarOwner::Main) return web ? StreamNames{"FVWeb", "FVPage"} : StreamNames{"FVPage", {}};
  return web ? StreamNames{"SBWeb", "SBPage"} : StreamNames{"SBPage", {}};
}

std::string usualName() { return std::string(LoadStringRes(StringId::ToolbarsCnf)); }

std::string pathOf(BarOwner owner) {
  const std::string name = owner == BarOwner::Main ? ReadSetting("General", "ToolBarFile") : usualName();
  return joinPath(LocalConfigFolder(), name.empty() ? usualName() : name);
}

struct BarFiles {
  std::array<bool, 2> keepsOff{};  // each window's bars, from a file that could not be read but is somebody's
};
BarFiles& barFiles() { return session().part<BarFiles>(); }

enum class Loaded { Done, Nothing, Damaged, OfLaterVersion };

// An error is one of the file as a whole.
FileError load(const std::string& path, BarOwner owner, StoredBars& bars, Loaded& result) {
  result = Loaded::Damaged;
  Storage root;
  FileError error = openCompoundFile(path, Reading, root);
  if (error == FileError::Damaged) return FileError::None;
  if (error != FileError::None) return error;
  const StreamNames names = streamsOf(owner);
  const std::string_view name = root.has(names.own) || names.instead.empty() ? names.own : names.instead;
  if (!root.has(name)) {
    result = Loaded::Nothing;
    return FileError::None;
  }
  std::vector<std::uint8_t> bytes;
  if (readWholeStream(root, name, bytes) != FileError::None) return FileError::None;
  StoredBars read;
  switch (readBars(bytes, owner, read)) {
    case BarsRead::Done:
      result = Loaded::Done;
      bars = std::move(read);
      break;
    case BarsRead::OfLaterVersion:
      result = Loaded::OfLaterVersion;
      break;
    default:
      break;
  }
  return FileError::None;
}

std::string pathOfFirstBars() { return joinPath(ProgramFolder(), usualName()); }

StoredBars barsThatCameAlong(BarOwner owner) {
  StoredBars bars;
  Loaded result{};
  const FileError error = load(pathOfFirstBars(), owner, bars, result);
  if (error == FileError::None && result == Loaded::Done) return bars;
  return {Bars().options, firstBars(owner)};
}

bool userWantsToRetry(const std::string& path) {
  const std::string text = formatText(StringId::ErrorOpeningToolbarFile, {path});
  return ShowMessageBox(text, BoxRetryCancel | BoxWarning) == BoxAnswer::Retry;
}

}  // namespace

StoredBars loadBars(BarOwner owner) {
  const std::string path = pathOf(owner);
  StoredBars bars;
  Loaded result = Loaded::Nothing;
  FileError error = load(path, owner, bars, result);
  while (error != FileError::None && error != FileError::NotFound && error != FileError::IsFolder &&
         userWantsToRetry(path)) {
    error = load(path, owner, bars, result);
  }
  const bool isThere = error != FileError::NotFound;
  barFiles().keepsOff[std::size_t(owner)] = isThere && (error != FileError::None || result == Loaded::OfLaterVersion);
  if (error == FileError::None && result == Loaded::Done) return bars;
  if (error == FileError::None && result == Loaded::OfLaterVersion) {
    ShowMessageId(StringId::UnableLoadConfigurationFile, BoxOk | BoxWarning);
  }
  if (error == FileError::None && result == Loaded::Damaged && copyFile(path, path + ".bad") == FileError::None) {
    removeFile(path);
  }
  return barsThatCameAlong(owner);
}

bool saveBars(BarOwner owner) {
  if (barFiles().keepsOff[std::size_t(owner)]) return false;
  StoredBars kept{bars().options, {}};
  for (const BarRef& bar : bars().all) {
    if (bar->owner == owner && !isLeftEmpty(*bar)) kept.all.push_back(bar);
  }
  const std::vector<std::uint8_t> bytes = bytesOfBars(kept);
  const std::string path = pathOf(owner);
  const std::string_view name = streamsOf(owner).own;
  Storage target = createCompoundInMemory();
  {
    // With the bars of the other windows and modes. A first file has those that came along.
    Storage old;
    std::vector<std::uint8_t> before;
    FileError error = openCompoundFile(path, Reading, old);
    if (error == FileError::NotFound) error = openCompoundFile(pathOfFirstBars(), Reading, old);
    if (error == FileError::None) {
      if (old.has(name) && readWholeStream(old, name, before) == FileError::None && before == bytes) return true;
      if (old.copyTo(target) != FileError::None) target = createCompoundInMemory();
    }
  }
  std::vector<std::uint8_t> image;
  return writeWholeStream(target, name, bytes) == FileError::None && compoundImage(target, image) == FileError::None &&
         replaceWholeFile(path, image) == FileError::None;
}

std::vector<std::uint8_t> fileOfFirstBars() {
  Storage root = createCompoundInMemory();
  const std::uint32_t before = viewWords().preferences;
  for (const std::uint32_t mode : {std::uint32_t(0), std::uint32_t(Preferences::WebPublishing)}) {
    viewWords().preferences = (before & ~Preferences::WebPublishing) | mode;
    for (const BarOwner owner : {BarOwner::Main, BarOwner::StoryEditor}) {
      writeWholeStream(root, streamsOf(owner).own, bytesOfBars({Bars().options, firstBars(owner)}));
    }
  }
  viewWords().preferences = before;
  std::vector<std::uint8_t> image;
  compoundImage(root, image);
  return image;
}

}  // namespace fv
