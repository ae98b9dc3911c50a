#include "web/links/link_histories.h"

#include <algorithm>

#include "model/stories/hyperlinks.h"
#include "shared/settings.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

static int roomFor(HyperlinkKind kind) { return kind == HyperlinkKind::Mail ? 5 : 20; }

static std::string keyOf(HyperlinkKind kind, int number) {
  return (kind == HyperlinkKind::Mail ? "EMailHistory" : "URLHistory") + std::to_string(number);
}

std::vector<std::string> linkHistory(HyperlinkKind kind) {
  std::vector<std::string> addresses;
  for (int number = 1; number <= roomFor(kind); ++number) {
    std::string address = ReadSetting(LoadStringRes(StringId::KeyHTML), keyOf(kind, number));
    if (!address.empty()) addresses.push_back(std::move(address));
  }
  return addresses;
}

void RememberLinkHistory(HyperlinkKind kind, const std::string& address) {
  std::vector<std::string> addresses = linkHistory(kind);
  std::erase_if(addresses, [&](const std::string& other) { return sameText(other, address); });
  addresses.insert(addresses.begin(), address);
  const SettingsBurst burst;
  for (int i = 0; i < std::min(int(addresses.size()), roomFor(kind)); ++i) {
    WriteSetting(LoadStringRes(StringId::KeyHTML), keyOf(kind, i + 1), addresses[std::size_t(i)]);
  }
}

}  // namespace fv
