#include "frame/command_families.h"
#include "frame/command_table.h"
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

// Never silent: without help on this machine the user is told.
static void showHelp(HelpCommand command, int topic = 0) {
  if (!ShowHelpTopic(command, topic)) ShowMessageId(StringId::ComponentNotInstalledRun, BoxOk | BoxInformation);
}

static void openWebSite(int command) {
  const std::string_view section = LoadStringRes(StringId::KeyHelpWebSites);
  const std::vector<std::string> sites = SettingNames(section);
  const std::size_t place = command - numberOf(CommandId::WebSite1);
  if (place >= sites.size()) return;
  std::string address = ReadSetting(section, sites[place], "");
  address.resize(std::min(address.find('#'), address.size()));
  if (address.empty()) return;
  const bool ofWeb = address.starts_with("http://") || address.starts_with("https://");
  if (!ofWeb || !LaunchWebBrowser(address)) ShowMessageId(StringId::UnableLaunchWebBrowser, BoxOk | BoxStop);
}

void addHelpCommands() {
  using enum CommandId;
  static constexpr int DemosTopic = 4, CreditsTopic = 7;
  addCommands({
      {HelpContents, [] { showHelp(HelpCommand::Contents); }},
      {HelpSearch, [] { showHelp(HelpCommand::Search); }},
      {HelpIndex, [] { showHelp(HelpCommand::Index); }},
      {Demos, [] { showHelp(HelpCommand::Topic, DemosTopic); }},
      {Credits, [] { showHelp(HelpCommand::Topic, CreditsTopic); }},
      {About, [] { RunModalDialog({}, DialogId::About); }},
      {WebSite1, WebSite10, openWebSite},
  });
}

}  // namespace fv
