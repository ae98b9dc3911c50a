#include "shared/help_on_controls.h"

#include <algorithm>
#include <cstdint>
#include <string_view>

#include "platform/files/files.h"
#include "platform/files/trimmed.h"
#include "shared/strings.h"
#include "shared/system_services.h"

namespace fv {

static std::string nameOnLabel(std::string words) {
  std::erase(words, '&');
  words.resize(std::min(words.find(':'), words.size()));
  return trimmed(words.substr(0, words.find_last_not_of('.') + 1));
}

// One line may tell of several controls: "Top, Bottom".
static bool isAmong(std::string_view names, std::string_view name) {
  while (!names.empty()) {
    const std::size_t end = std::min(names.find(", "), names.size());
    if (sameText(names.substr(0, end), name)) return true;
    names.remove_prefix(std::min(end + 2, names.size()));
  }
  return false;
}

ControlHelp helpOnControl(int topic, const std::vector<std::string>& words) {
  std::vector<std::uint8_t> bytes;
  const std::string path = helpFile("topics/" + std::to_string(topic) + ".txt");
  if (path.empty() || readWholeFile(path, bytes) != FileError::None) return {};
  std::vector<ControlHelp> known;
  for (std::string_view text = asText(bytes); !text.empty();) {
    const std::string_view line = text.substr(0, text.find('\n'));
    const std::size_t tab = std::min(line.find('\t'), line.size());
    known.push_back({std::string(line.substr(0, tab)), std::string(line.substr(std::min(tab + 1, line.size())))});
    text.remove_prefix(std::min(line.size() + 1, text.size()));
  }
  for (const std::string& each : words) {
    const std::string name = nameOnLabel(each);
    const auto found = std::find_if(known.begin() + !known.empty(), known.end(),
                                    [&](const ControlHelp& control) { return isAmong(control.name, name); });
    if (found != known.end()) return {name, found->text};
  }
  return known.empty() ? ControlHelp() : known.front();
}

}  // namespace fv
