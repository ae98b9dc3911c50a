#include "shared/tip_file.h"

#include <algorithm>
#include <cstdint>
#include <optional>
#include <vector>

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

static std::string tipFilePath(TipSource source) {
  return ProgramFolder() + "/" + (source == TipSource::Cues ? "fvcue.txt" : ReadSetting("Help", "HintsFile"));
}

// Without the marks in front of a text; none for a tip that is only fun.
static std::optional<std::string_view> plainText(std::string_view entry, TipSource source) {
  if (source == TipSource::Cues) {
    const std::size_t end = entry.starts_with('[') ? entry.find(']') : std::string_view::npos;
    return end == std::string_view::npos ? entry : entry.substr(end + 1);
  }
  if (entry.starts_with("/J")) return {};
  return entry.starts_with('/') && entry.size() >= 2 ? entry.substr(2) : entry;
}

int ReadTipLine(int entry, std::string& text, TipSource source) {
  std::vector<std::uint8_t> bytes;
  readWholeFile(tipFilePath(source), bytes);
  std::vector<std::string_view> texts;
  std::string_view rest = asText(bytes);
  rest.remove_prefix(std::min(rest.find_first_not_of("\r\n"), rest.size()));
  for (std::size_t next = 0; !rest.empty(); rest.remove_prefix(next)) {
    if (const auto plain = plainText(tipEntry(rest, next), source)) texts.push_back(*plain);
  }
  text.clear();
  if (texts.empty()) return -1;
  const int last = int(texts.size()) - 1, found = entry < 0 ? last : entry > last ? 0 : entry;
  text = texts[std::size_t(found)];
  return found;
}

}  // namespace fv
