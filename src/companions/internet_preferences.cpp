#include "companions/internet_preferences.h"

#include <cstdlib>
#include <string>

#include "companions/browser_state.h"
#include "platform/desktop/dialogs/dialog.h"
#include "shared/dialog_ids.h"
#include "shared/dialog_texts.h"
#include "shared/number_of.h"
#include "shared/settings.h"
#include "shared/string_ids.h"

namespace fv::companions {

namespace {

constexpr std::string_view Section = "Common\\Internet", TypeKey = "InternetAccessType", ProxyKey = "InternetProxyName",
                           PortKey = "InternetFTPPort";

enum Item : int {
  NameLabel = 21,
  PortLabel = 22,
  BrowserSettings = 110,
  Direct = 111,
  ThroughProxy = 112,
  ProxyName = 121,
  Port = 122,
};

// As the value is stored.
enum AccessType : int { OfBrowser = 0, DirectAccess = 1, Proxy = 3 };

struct InternetDialog : DialogListener {
  bool opening(Dialog dialog) override {
    const int type = std::atoi(ReadSetting(Section, TypeKey).c_str());
    dialog.item(ProxyName).setText(ReadSetting(Section, ProxyKey));
    dialog.item(Port).setText(ReadSetting(Section, PortKey));
    const int radio = type == OfBrowser      ? BrowserSettings
                      : type == DirectAccess ? Direct
                      : type == Proxy        ? ThroughProxy
                                             : 0;
    dialog.checkRadio(BrowserSettings, ThroughProxy, radio);
    enableProxy(dialog);
    return true;
  }

  void command(Dialog dialog, int id, int notification) override {
    if (id >= BrowserSettings && id <= ThroughProxy) return enableProxy(dialog);
    if (id == DialogOk && notification == Clicked && !store(dialog)) return;
    DialogListener::command(dialog, id, notification);
  }

  static void enableProxy(const Dialog& dialog) {
    const bool proxy = dialog.checkedRadio(BrowserSettings, ThroughProxy) == ThroughProxy;
    for (const int item : {NameLabel, PortLabel, ProxyName, Port}) dialog.item(item).enable(proxy);
  }

  // False: something is missing, and the user was told.
  static bool store(const Dialog& dialog) {
    const int radio = dialog.checkedRadio(BrowserSettings, ThroughProxy);
    const AccessType type = radio == BrowserSettings ? OfBrowser : radio == Direct ? DirectAccess : Proxy;
    const SettingsBurst burst;
    if (type == Proxy) {
      const std::string name = dialog.item(ProxyName).text();
      if (name.empty()) {
        showBox(StringId::ClipProxyMissing, BoxWarning);
        dialog.item(ProxyName).focus();
        return false;
      }
      WriteSetting(Section, ProxyKey, name);
      WriteSetting(Section, PortKey, dialog.item(Port).text());
    }
    WriteSetting(Section, TypeKey, std::to_string(type));
    return true;
  }
};

}  // namespace

void askInternetPreferences() {
  InternetDialog dialog;
  runDialog(browserState().window, describeDialog(numberOf(DialogId::ClipInternetPreferences)), dialog);
}

}  // namespace fv::companions
