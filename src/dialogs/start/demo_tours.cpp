#include "dialogs/start/demo_tours.h"

#include <cstdlib>

#include "frame/dialog_kit/dialog_registry.h"
#include "platform/desktop/desktop.h"
#include "platform/desktop/windows/event_loop.h"
#include "platform/files/folders.h"
#include "shared/busy_cursor.h"
#include "shared/dialog_ids.h"
#include "shared/disc_files.h"
#include "shared/message_boxes.h"
#include "shared/number_of.h"
#include "shared/paths.h"
#include "shared/program_hub.h"
#include "shared/samples.h"
#include "shared/setting_items.h"
#include "shared/settings.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

static std::string tourFolder() { return sampleFolder(LoadStringRes(StringId::KeyDemoDir)); }

// The settings can't lead out of the folder.
static std::string pathBelow(const std::string& folder, const std::string& file) {
  const bool stays = !folder.empty() && !file.empty() && !file.starts_with('/') && file.find("..") == file.npos;
  return stays ? joinPath(folder, file) : std::string();
}

// "your-first-page.html, 1, your-first-page-1.png"
static DemoTour tourOf(const std::string& title, std::string_view setting, const std::string& folder) {
  enum Item { File, Number, Picture, Items };
  std::vector<std::string> items = settingItems(setting);
  items.resize(Items);
  return {title, items[File], std::atoi(items[Number].c_str()), pathBelow(folder, items[Picture])};
}

std::vector<DemoTour> demoTours() {
  const std::string section = std::string(LoadStringRes(StringId::ProductKey)) + "\\Demonstrations";
  const std::string folder = tourFolder();
  std::vector<DemoTour> tours;
  for (const std::string& title : SettingNames(section)) {
    tours.push_back(tourOf(title, ReadSetting(section, title, ""), folder));
  }
  return tours;
}

// A program in the folder of the tours plays them all; without one they are pages for the Web browser.
static bool play(const std::string& tour, const std::string& folder) {
  static constexpr int LongestStart = 30000;  // milliseconds
  const std::string player = joinPath(folder, "player");
  if (!fileExists(player)) return openAddress(tour);
  const BusyScope busy;
  const Dialog notice = CreateModelessDialog({}, numberOf(DialogId::LoadingTour));
  handleWaitingEvents();  // it is seen before the wait
  const Process process = Process::start(player, {tour}, folder);
  if (process) process.waitForIdle(LongestStart);
  notice.close(DialogOk);
  return bool(process);
}

bool startDemoTour(const DemoTour& tour) {
  const std::string folder = tourFolder();
  std::string path = pathBelow(folder, tour.file);
  const DiscAnswer answer = EnsureFileOnCd(path, StringId::KeyDemoCD);
  if (answer == DiscAnswer::GivenUp) return false;
  if (answer == DiscAnswer::Reachable && play(path, folder)) return true;
  ShowMessageId(StringId::UnableRunDemoMake, BoxOk | BoxWarning);
  return false;
}

void registerDemoTours() {
  // It goes when the tour is there.
  registerDialogs({DialogId::LoadingTour}, {.command = [](const Dialog&, int, int) {}});
}

}  // namespace fv
