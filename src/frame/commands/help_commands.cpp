#include "frame/commands/command_families.h"
#include "frame/commands/command_table.h"
#include "frame/program/recent_files.h"
#include "shared/command_ids.h"
#include "shared/dialog_ids.h"
#include "shared/message_boxes.h"
#include "shared/number_of.h"
#include "shared/program_hub.h"
#include "shared/settings.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "shared/system_services.h"

namespace fv {

static std::function<void(int)> showsHelp(HelpCommand help, int topic = 0) {
  return [help, topic](int command) {
    if (!ShowHelpTopic(help, topic)) sayNotAvailable(command);
  };
}

static std::string siteOf(int command) {
  const std::vector<std::string> sites = SettingNames(LoadStringRes(StringId::KeyHelpWebSites));
  const std::size_t place = command - numberOf(CommandId::WebSite1);
  return place < sites.size() ? sites[place] : std::string();
}

static std::string siteName(int command) { return escapedForMenu(siteOf(command)); }

static void openWebSite(int command) {
  const std::string site = siteOf(command);
  if (site.empty()) return;
  std::string address = ReadSetting(LoadStringRes(StringId::KeyHelpWebSites), site, "");
  address.resize(std::min(address.find('#'), address.size()));
  if (address.empty()) return;
  const bool ofWeb = address.starts_with("http://") || address.starts_with("https://");
  if (!ofWeb || !LaunchWebBrowser(address)) ShowMessageId(StringId::UnableLaunchWebBrowser, BoxOk | BoxStop);
}

void addHelpCommands() {
  using enum CommandId;
  static constexpr int DemosTopic = 4, CreditsTopic = 7;
  const CommandRules always{.withoutPublication = true, .keepsPreview = true};
  addCommands({
      {HelpContents, showsHelp(HelpCommand::Contents), always},
      {HelpSearch, showsHelp(HelpCommand::Search), always},
      {HelpIndex, showsHelp(HelpCommand::Index), always},
      {Demos, showsHelp(HelpCommand::Topic, DemosTopic), always},
      {HintsAndTips, [] { ShowHintDialog(0, 1); }, always},
      {Credits, showsHelp(HelpCommand::Topic, CreditsTopic), always},
      {About, opensDialog(DialogId::About), always},
      {WebSite1, WebSite10, openWebSite, {.text = siteName, .withoutPublication = true, .keepsPreview = true}},
  });
}

}  // namespace fv
