#include "dialogs/wizards/calendar_styles.h"

#include <cstdlib>

#include "dialogs/wizards/calendar_block.h"
#include "model/colors/color_table.h"
#include "platform/files/files.h"
#include "shared/paths.h"
#include "shared/samples.h"
#include "shared/setting_items.h"
#include "shared/settings.h"

namespace fv {

static constexpr const char* Styles = "CalendarStyles";

bool applyCalendarStyle(std::string_view name, CalendarBlock& block) {
  enum Item { Grid, Picture, FirstFace, FirstColor = 5, LineWeight = 10, Items };
  const std::vector<std::string> items = settingItems(ReadSetting(Styles, name));
  if (items.size() < Items) return false;
  block.style = name;
  block.grid = std::atoi(items[Grid].c_str());
  block.picture = items[Picture] == "-" ? std::string() : items[Picture];
  for (std::size_t i = 0; i < block.faces.size(); ++i) block.faces[i] = items[FirstFace + i];
  for (std::size_t i = 0; i < block.colors.size(); ++i) block.colors[i] = HexTextToColor(items[FirstColor + i]);
  block.lineWeight = std::atoi(items[LineWeight].c_str());
  return true;
}

std::vector<std::string> calendarStyles() {
  std::vector<std::string> names = SettingNames(Styles);
  std::erase_if(names, [](const std::string& name) {
    CalendarBlock block;
    return !applyCalendarStyle(name, block);
  });
  return names;
}

// The name may come from a publication of anybody: it leads nowhere else.
std::vector<std::uint8_t> calendarPicture(std::string_view name) {
  const std::string folder = name.empty() ? std::string() : sampleFolder("CalendarImages");
  std::vector<std::uint8_t> bytes;
  if (!folder.empty()) readWholeFile(joinPath(folder, GetPathFileName(name)), bytes);
  return bytes;
}

}  // namespace fv
