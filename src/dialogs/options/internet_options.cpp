#include "dialogs/options/internet_options.h"

#include "frame/dialog_kit/dialog_registry.h"
#include "shared/dialog_ids.h"
#include "shared/settings.h"

namespace fv {

namespace {

enum Item : int {
  AsBrowser = 110,
  Direct = 111,
  Proxy = 112,
  ProxyName = 121,
  Port = 122,
  NameLabel = 21,
  PortLabel = 22
};

constexpr const char* Section = "Common\\Internet";
constexpr std::size_t LongestText = 127;

// As the setting has them.
constexpr std::pair<int, const char*> Accesses[] = {{AsBrowser, "0"}, {Direct, "1"}, {Proxy, "3"}};

}  // namespace

static void choose(const Dialog& page, int access) {
  page.checkRadio(AsBrowser, Proxy, access);
  for (const int item : {NameLabel, ProxyName, PortLabel, Port}) page.item(item).enable(access == Proxy);
}

static bool open(const Dialog& page) {
  page.item(ProxyName).setText(ReadSetting(Section, "InternetProxyName"));
  page.item(Port).setText(ReadSetting(Section, "InternetFTPPort"));
  const std::string stored = ReadSetting(Section, "InternetAccessType");
  choose(page, 0);
  for (const auto& [item, access] : Accesses) {
    if (stored == access) choose(page, item);
  }
  return true;
}

static int apply(const Dialog& page, int notification) {
  if (notification != PageApply) return 0;
  const SettingsBurst burst;
  const int chosen = page.checkedRadio(AsBrowser, Proxy);
  if (chosen == Proxy) {
    WriteSetting(Section, "InternetProxyName", page.item(ProxyName).text().substr(0, LongestText));
    WriteSetting(Section, "InternetFTPPort", page.item(Port).text().substr(0, LongestText));
  }
  for (const auto& [item, access] : Accesses) {
    if (item == chosen) WriteSetting(Section, "InternetAccessType", access);
  }
  return 0;
}

static void handle(const Dialog& page, int id, int notification) {
  if (notification == Clicked && id >= AsBrowser && id <= Proxy) choose(page, id);
}

void registerInternetOptions() {
  registerDialogs({DialogId::InternetPage}, {.opening = open, .command = handle, .page = apply});
}

}  // namespace fv
