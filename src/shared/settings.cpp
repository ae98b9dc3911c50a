#include "shared/settings.h"

#include <algorithm>
#include <memory>
#include <optional>

#include "platform/files/folders.h"
#include "platform/files/settings_store.h"
#include "shared/paths.h"
#include "shared/resource_tables.h"
#include "shared/samples.h"
#include "shared/session.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

namespace {

constexpr std::string_view InstallCount = "ICount";

bool canWrite(std::string folder) {
  while (folder.size() > 1 && !folderExists(folder)) folder = folder.substr(0, folder.rfind('/'));
  const auto info = fileInfo(folder.empty() ? "/" : folder);
  return info && !info->readOnly;
}

// The machine's settings are a tree for all programs of the maker, with one section for each program. Who may not
// change them for everybody changes them for himself.
struct MachineSettings {
  SettingsStore common{systemConfigFolder() + "/folvanta/settings"};
  SettingsStore own{configFolder() + "/folvanta/machine-settings"};
  SettingsStore shipped{sampleFile("settings")};  // asked last and never written
  bool commonWritable = canWrite(systemConfigFolder() + "/folvanta");

  SettingsStore& writable() { return commonWritable ? common : own; }

  std::optional<std::string> read(std::string_view section, std::string_view key) {
    for (SettingsStore* store : {&own, &common}) {
      if (auto text = store->read(section, key)) return text;
    }
    return shipped.read(section, key);
  }

  using List = std::vector<std::string> (SettingsStore::*)(std::string_view section);
  std::vector<std::string> join(List list, std::string_view section) {
    std::vector<std::string> names;
    for (SettingsStore* store : {&common, &own, &shipped}) {
      for (std::string& name : (store->*list)(section)) {
        if (std::ranges::find(names, name) == names.end()) names.push_back(std::move(name));
      }
    }
    return names;
  }
  std::vector<std::string> keys(std::string_view section) { return join(&SettingsStore::keys, section); }
  std::vector<std::string> sections(std::string_view section) { return join(&SettingsStore::sections, section); }
};

struct SettingsState {
  SettingsStore user{configFolder() + "/folvanta/settings"};
  MachineSettings machine;
  bool installChecked = false;
  int bursts = 0;
  std::string localConfigFolder;
  std::string programFolder;

  bool save() {
    if (bursts > 0) return true;
    const bool saved = user.save() == FileError::None;
    return machine.writable().save() == FileError::None && saved;
  }
};

SettingsState& state() { return session().part<SettingsState>(); }

std::string inProgram(std::string_view section) {
  std::string path(LoadStringRes(StringId::ProductKey));
  return section.empty() ? path : path.append("\\").append(section);
}

// An installer that raises the machine's count makes every user begin anew from the machine's settings.
SettingsStore& userSettings() {
  SettingsState& settings = state();
  if (!std::exchange(settings.installChecked, true)) {
    const std::string machineCount = settings.machine.read(inProgram({}), InstallCount).value_or("1");
    const std::string userCount = settings.user.read({}, InstallCount).value_or("0");
    if (std::atoi(userCount.c_str()) < std::atoi(machineCount.c_str())) {
      settings.user.removeTree({});
      settings.user.write({}, InstallCount, machineCount);
    }
  }
  return settings.user;
}

struct Place {
  bool user;
  std::string section;  // in the user's file, or in the machine's
};

Place placeOf(std::string_view section, std::string_view key) {
  if (section.starts_with(inProgram({}) + "\\")) return {false, std::string(section)};
  const SettingRow* row = findSettingRow(section, key);
  if (!row) {
    const auto other = std::ranges::find_if(
        settingRows, [&](const SettingRow& each) { return findSettingRow(section, each.key) == &each; });
    if (other != settingRows.end()) row = &*other;
  }
  if (!row || row->root == SettingsRoot::User) return {true, std::string(section)};
  return {false, row->root == SettingsRoot::Maker ? std::string(section) : inProgram(section)};
}

SettingsStore& storeOf(const Place& place) { return place.user ? userSettings() : state().machine.writable(); }

std::string presetOf(std::string_view section, std::string_view key) {
  const SettingRow* row = findSettingRow(section, key);
  if (!row) return {};
  if (row->preset == "(current folder)") return GetCurrentDirectoryOrDefault();
  return row->preset == "(blank)" ? " " : std::string(row->preset);
}

void takeFromMachine(SettingsStore& user, std::string_view section) {
  MachineSettings& machine = state().machine;
  for (const std::string& key : machine.keys(inProgram(section)))
    user.write(section, key, machine.read(inProgram(section), key).value_or(""));
}

}  // namespace

std::string ReadSetting(std::string_view section, std::string_view key) {
  return ReadSetting(section, key, presetOf(section, key));
}

std::string ReadSetting(std::string_view section, std::string_view key, std::string_view preset) {
  MachineSettings& machine = state().machine;
  const Place place = placeOf(section, key);
  if (!place.user) return machine.read(place.section, key).value_or(std::string(preset));

  SettingsStore& user = userSettings();
  if (!user.hasSection(section)) takeFromMachine(user, section);
  if (auto text = user.read(section, key)) return *text;
  std::string text = machine.read(inProgram(section), key).value_or("");
  if (text.empty()) text = preset;
  user.write(section, key, text);
  return text;
}

bool WriteSetting(std::string_view section, std::string_view key, std::string_view text) {
  const Place place = placeOf(section, key);
  storeOf(place).write(place.section, key, text);
  return state().save();
}

bool DeleteSetting(std::string_view section, std::string_view key) {
  const Place place = placeOf(section, key);
  storeOf(place).remove(place.section, key);
  return state().save();
}

bool ClearSettings(std::string_view section) {
  const Place place = placeOf(section, {});
  storeOf(place).clear(place.section);
  return state().save();
}

std::vector<std::string> SettingNames(std::string_view section) {
  const Place place = placeOf(section, {});
  if (!place.user) return state().machine.keys(place.section);
  SettingsStore& user = userSettings();
  if (user.keys(section).empty()) takeFromMachine(user, section);
  return user.keys(section);
}

std::vector<std::string> SettingSections(std::string_view section) {
  const Place place = placeOf(section, {});
  return place.user ? userSettings().sections(section) : state().machine.sections(place.section);
}

SettingsBurst::SettingsBurst() { ++state().bursts; }

SettingsBurst::~SettingsBurst() {
  --state().bursts;
  state().save();
}

void InitSettingsLocation(std::vector<std::string>& arguments) {
  SettingsState& settings = state();
  constexpr std::string_view Section = "Directories";
  const std::string_view key = LoadStringRes(StringId::KeyLocalConfigDir);
  const std::string usual = configFolder() + "/folvanta";
  std::string folder = ReadSetting(Section, key, usual);
  const bool isGiven = !arguments.empty() && (sameText(arguments[0], "/ini") || sameText(arguments[0], "-ini"));
  if (isGiven) {
    if (arguments.size() > 1) folder = arguments[1];
    arguments.erase(arguments.begin(), arguments.begin() + std::min<std::ptrdiff_t>(std::ssize(arguments), 2));
  }

  const bool both = folder.starts_with('*');
  if (both) folder.erase(0, 1);
  if (folder.size() > 1 && (folder.ends_with('/') || folder.ends_with('\\'))) folder.pop_back();
  settings.localConfigFolder = folder;
  settings.programFolder = both ? folder : GetPathDirectory(programFilePath());
  if (settings.programFolder.size() > 1 && settings.programFolder.ends_with('/')) settings.programFolder.pop_back();
  // That of another login, from which the settings were brought along, can't be made here.
  if (makeFolder(folder) != FileError::None && !isGiven) makeFolder(settings.localConfigFolder = usual);
}

const std::string& LocalConfigFolder() {
  std::vector<std::string> none;
  if (state().localConfigFolder.empty()) InitSettingsLocation(none);
  return state().localConfigFolder;
}

const std::string& ProgramFolder() {
  LocalConfigFolder();
  return state().programFolder;
}

}  // namespace fv
