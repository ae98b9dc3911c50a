#include "exchange/pictures/color_schemes.h"

#include <array>

#include "model/colors/color_table.h"
#include "model/publication.h"
#include "shared/paths.h"
#include "shared/samples.h"
#include "shared/settings.h"
#include "shared/string_ids.h"
#include "shared/strings.h"

namespace fv {

std::vector<std::string> schemeNames() { return SettingNames(LoadStringRes(StringId::KeyWebSchemes)); }

bool LoadScheme(std::string_view name, SiteSettings& site) {
  std::string text = name.empty() ? std::string() : ReadSetting(LoadStringRes(StringId::KeyWebSchemes), name);
  enum Item { Picture, Background, Text, Link, FollowedLink, Items };
  std::array<std::string, Items> items;
  for (std::string& item : items) {
    if (text.empty()) return false;
    const std::size_t comma = text.find(',');
    item = text.substr(0, comma);
    text = comma == text.npos ? std::string() : text.substr(comma + 1);
  }
  const bool plain = items[Picture] == "-";
  site.backgroundPicture =
      plain ? std::string() : joinPath(sampleFolder(LoadStringRes(StringId::KeyWebImagesDir)), items[Picture]);
  site.siteFlags &= ~SiteSettings::BackgroundPicture;
  if (!plain) site.siteFlags |= SiteSettings::BackgroundPicture;
  site.backgroundColor = HexTextToColor(items[Background]);
  site.textColor = HexTextToColor(items[Text]);
  site.linkColor = HexTextToColor(items[Link]);
  site.followedLinkColor = HexTextToColor(items[FollowedLink]);
  return true;
}

}  // namespace fv
