#include "shared/tip_file.h"

#include <algorithm>
#include <cstdint>

#include "platform/files/files.h"
#include "shared/settings.h"

namespace fv {

std::string_view tipEntry(std::string_view window, std::size_t& next) {
  window = window.substr(0, TipWindow);
  std::size_t end = std::string_view::npos;
  for (const std::string_view between : {"\n\n", "\r\r", "\r\n", "\n\r"}) {
    if (end == std::string_view::npos) end = window.find(between);
  }
  end = std::min(end, window.size());
  next = std::min(window.find_first_not_of("\r\n", end), window.size());
  return window.substr(0, end);
}

std::string tipFilePath(TipSource source) {
  return ProgramFolder() + "/" + (source == TipSource::Cues ? "fvcue.txt" : ReadSetting("Help", "HintsFile"));
}

// Without the marks in front of the text.
static Tip tipOf(std::string_view entry, std::size_t place, TipSource source) {
  const bool isFun = source == TipSource::Tips && entry.starts_with("/J");
  if (source == TipSource::Cues) {
    const std::size_t end = entry.starts_with('[') ? entry.find(']') : std::string_view::npos;
    if (end != std::string_view::npos) entry.remove_prefix(end + 1);
  } else if (entry.starts_with('/') && entry.size() >= 2) {
    entry.remove_prefix(2);
  }
  return {place, isFun, std::string(entry)};
}

std::vector<Tip> readTips(TipSource source) {
  std::vector<std::uint8_t> bytes;
  readWholeFile(tipFilePath(source), bytes);
  const std::string_view file = asText(bytes);
  std::vector<Tip> tips;
  std::size_t place = std::min(file.find_first_not_of("\r\n"), file.size());
  for (std::size_t next = 0; place < file.size(); place += next) {
    tips.push_back(tipOf(tipEntry(file.substr(place), next), place, source));
  }
  return tips;
}

int ReadTipLine(int entry, std::string& text, TipSource source) {
  std::vector<Tip> tips = readTips(source);
  std::erase_if(tips, [](const Tip& tip) { return tip.isFun; });
  text.clear();
  if (tips.empty()) return -1;
  const int last = int(tips.size()) - 1, found = entry < 0 ? last : entry > last ? 0 : entry;
  text = tips[std::size_t(found)].text;
  return found;
}

}  // namespace fv
