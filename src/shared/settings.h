// The one way to settings: section and key. Root and default of a key stand in resources/settings.tsv; a section within
// a section is "Outer\Inner".
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace fv {

enum class SettingsRoot;

// A user's key that is missing takes the machine's value, else its default, and keeps it from then on.
std::string ReadSetting(std::string_view section, std::string_view key);
// For keys of any name, whose default depends on them.
std::string ReadSetting(std::string_view section, std::string_view key, std::string_view preset);

// False when it could not be stored.
bool WriteSetting(std::string_view section, std::string_view key, std::string_view text);
bool DeleteSetting(std::string_view section, std::string_view key);
bool ClearSettings(std::string_view section);  // before a list is written anew

std::vector<std::string> SettingNames(std::string_view section);
std::vector<std::string> SettingSections(std::string_view section);

// The files are written once, when the outermost burst ends.
class SettingsBurst {
 public:
  SettingsBurst();
  ~SettingsBurst();
  SettingsBurst(const SettingsBurst&) = delete;
  SettingsBurst& operator=(const SettingsBurst&) = delete;
};

// Called once, before any setting is read. Takes the switch "/ini" or "-ini" with its folder off the arguments, which
// begin behind the program's name.
void InitSettingsLocation(std::vector<std::string>& arguments);

// Both without a final "/".
const std::string& LocalConfigFolder();  // working files of this user
const std::string& ProgramFolder();      // files that came with the program

}  // namespace fv
